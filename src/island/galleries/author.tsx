/** Who shared a picture, and how many like it. */
import type { CreativeGallery } from '../../servers'
import { LineIcon, RandomAvatar } from '../../ui'
import styles from './galleries.module.css'

const FLAME_ICON =
  'M12 21a6.5 6.5 0 0 0 6.5-6.5c0-4.5-4-6-4-10.5-3 1-5 4-4.5 7-1-.5-1.7-1.5-1.7-3C6.5 9.5 5.5 12 5.5 14.5A6.5 6.5 0 0 0 12 21z'

export function Author({ entry: { userId, username, hotValue } }: { readonly entry: CreativeGallery }) {
  return (
    <span className={styles.author}>
      <RandomAvatar id={userId ?? 0} size={15} usage="user" />
      <span className={styles.name}>{username ?? '匿名'}</span>
      <span className={styles.heat} data-hot={hotValue >= 1 || undefined}>
        <LineIcon path={FLAME_ICON} size={12} lineWidth={2.4} />
        {hotValue}
      </span>
    </span>
  )
}
