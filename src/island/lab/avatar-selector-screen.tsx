/** All numbered avatars that a service draws. They are fetched as they come into view. */
import { VList } from 'virtua'
import { Page, RandomAvatar } from '../../ui'
import styles from './lab.module.css'

const FIRST = 500
const COLUMNS = 4
const ROWS = Array.from({ length: 500 / COLUMNS }, (_, row) =>
  Array.from({ length: COLUMNS }, (_, column) => FIRST + row * COLUMNS + column),
)

export function AvatarSelectorScreen() {
  return (
    <Page scroll={false}>
      <VList data={ROWS}>
        {row => (
          <div key={row[0]} className={styles.avatars}>
            {row.map(id => (
              <div key={id} className={styles.avatar}>
                <RandomAvatar id={id} size={60} usage="room" />
                {id}
              </div>
            ))}
          </div>
        )}
      </VList>
    </Page>
  )
}
