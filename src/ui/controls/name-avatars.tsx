/** Pictures for those who have none of their own: a group shows its members, a name its initials. */
import { imageURL } from '../../base'
import styles from './name-avatars.module.css'
import { CachedNetworkImageEnhanced } from './pictures'

interface Size {
  readonly size?: number
  /** Of the corners, as in CSS. */
  readonly borderRadius?: string
}

/** The picture when it is one from the network, else the initials of the name. */
export function NamedAvatar(
  props: Size & { readonly url: string | null | undefined; readonly name: string },
) {
  const { url, name, size = 70, borderRadius = '8px' } = props
  const initials = <InitialsAvatar name={name} size={size} borderRadius={borderRadius} />
  if (!url?.startsWith('http')) return initials
  return (
    <CachedNetworkImageEnhanced
      url={imageURL(url, 'avatar')}
      fit="fill"
      width={size}
      height={size}
      borderRadius={borderRadius}
      broken={initials}
    />
  )
}

export function InitialsAvatar({ name, size = 70, borderRadius = '8px' }: Size & { readonly name: string }) {
  return (
    <span
      className={styles.initials}
      style={{ width: size, height: size, borderRadius, fontSize: size / 2.6 }}
    >
      {initialsOf(name)}
    </span>
  )
}

/** Of the first two words; "、" parts them, too. */
function initialsOf(name: string): string {
  const words = name.split(/[\s、]+/).filter(word => word !== '')
  return words
    .slice(0, 2)
    .map(word => [...word][0]!.toUpperCase())
    .join('')
}

/** Two to nine members; the first row has what the full rows below it leave over. */
export function GroupAvatar({ avatars }: { readonly avatars: readonly string[] }) {
  const columns = avatars.length < 5 ? 2 : 3
  const first = avatars.length % columns || columns
  const rows = avatars.length < 2 ? [] : [avatars.slice(0, first)]
  for (let next = first; rows.length > 0 && rows.length < 3 && next < avatars.length; next += columns) {
    rows.push(avatars.slice(next, next + columns))
  }
  const side = columns === 2 ? 27.5 : 53 / 3
  return (
    <span className={styles.group}>
      {rows.map((row, index) => (
        <span key={index} className={styles.members}>
          {row.map((url, place) => (
            <CachedNetworkImageEnhanced
              key={place}
              url={imageURL(url, 'avatar')}
              fit="fill"
              width={side}
              height={side}
              borderRadius={2}
            />
          ))}
        </span>
      ))}
    </span>
  )
}
