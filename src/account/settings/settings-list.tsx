/** The grouped list of the settings pages: cards of entries with a title, a value and an arrow. */
import { RightOutline } from 'antd-mobile-icons'
import { SettingsIcon, type SettingsIconName } from './icons'
import styles from './settings-list.module.css'

export interface SettingsTile {
  readonly title: string
  readonly icon?: SettingsIconName
  /** Stands at the entry's end. */
  readonly value?: string
  /** Without it the entry only tells something. */
  readonly onTap?: () => void
  /** False: the entry acts at once and leads nowhere. */
  readonly hasArrow?: boolean
}

export function SettingsList({ sections }: { readonly sections: readonly (readonly SettingsTile[])[] }) {
  return (
    <div className={styles.list}>
      {sections.map(tiles => (
        <section key={tiles[0]?.title} className={styles.section}>
          {tiles.map(tile => (
            <Tile key={tile.title} {...tile} />
          ))}
        </section>
      ))}
    </div>
  )
}

function Tile({ title, icon, value, onTap, hasArrow = true }: SettingsTile) {
  const content = (
    <>
      {icon && <SettingsIcon name={icon} />}
      <span className={styles.line}>
        <span className={styles.title}>{title}</span>
        {value !== undefined && <span className={styles.value}>{value}</span>}
        {onTap && hasArrow && <RightOutline className={styles.arrow} />}
      </span>
    </>
  )
  if (!onTap) return <div className={styles.tile}>{content}</div>
  return (
    <button type="button" className={styles.tile} onClick={onTap}>
      {content}
    </button>
  )
}
