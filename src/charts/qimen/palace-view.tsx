/** Draws a palace. Each region names the tab of the dialog that explains it. */
import { memo } from 'react'
import { type Line, Runs } from '../frame'
import type { Palace, Sign } from './palace'
import styles from './palace-view.module.css'

/** In the order of the dialog's tabs, where the first explains the patterns and the second the spirit. */
const SIGNS = ['star', 'gate', 'heaven', 'earth'] as const

export const PalaceView = memo(
  (props: { readonly name: string; readonly palace: Palace; readonly isSelected: boolean }) => {
    const { name, palace, isSelected } = props
    return (
      <div
        className={styles.palace}
        data-palace={name}
        data-selected={isSelected || undefined}
        style={{ gridArea: `p${name}` }}
      >
        {palace.patterns && (
          <button type="button" className={styles.patterns}>
            {palace.patterns.map((pattern, index) => (
              <span key={index}>{pattern}</span>
            ))}
          </button>
        )}
        <button type="button" className={styles.hidden} data-tab={6}>
          <span className={styles.hiddenStem} data-pair={palace.hidden.length > 1 || undefined}>
            <Stack line={palace.hidden} />
          </span>
          {palace.lodged && <SignView sign={palace.lodged} row={2} />}
          {palace.centre && <SignView sign={palace.centre} row={3} />}
        </button>
        <button type="button" className={styles.spirit} data-tab={1}>
          <Runs line={[palace.spirit]} />
          {palace.earthSpirit && (
            <small>
              <Runs line={[palace.earthSpirit]} />
            </small>
          )}
        </button>
        <span className={styles.marks} data-marks>
          {palace.hasHorse && <span className={styles.horse}>马</span>}
          {palace.isVoid && '〇'}
        </span>
        {SIGNS.map((name, index) => (
          <button key={name} type="button" className={styles[name]} data-tab={2 + index}>
            <SignView sign={palace[name]} />
          </button>
        ))}
      </div>
    )
  },
)

const Stack = ({ line }: { readonly line: Line }) =>
  line.map((run, index) => (
    <span key={index}>
      <Runs line={[run]} />
    </span>
  ))

function SignView({ sign, row }: { readonly sign: Sign; readonly row?: number }) {
  return (
    <span className={styles.sign} style={row ? { gridRow: row } : undefined}>
      <span className={styles.name} data-chief={sign.isChief || undefined}>
        <Runs line={[sign.run]} />
        {sign.isPunished && <b className={styles.punished}>刑</b>}
      </span>
      {sign.strength.length > 0 && (
        <small className={styles.strength}>
          {sign.strength.map((word, index) => (
            <span key={index} data-word={word}>
              {word}
            </span>
          ))}
        </small>
      )}
    </span>
  )
}
