/** A picture from the network; the browser keeps what it has fetched. */
import { type CSSProperties, type ReactNode, useState } from 'react'
import styles from './pictures.module.css'

export interface CachedNetworkImageProps {
  readonly url: string
  readonly fit?: CSSProperties['objectFit']
  readonly width?: number | string
  readonly height?: number | string
  readonly borderRadius?: number | string
  /** Shown while the picture is on its way. */
  readonly loading?: ReactNode
  /** Shown in the place of one that cannot be had. */
  readonly broken?: ReactNode
}

/** Proportions of pictures that were shown before: a list that draws them again does not jump. */
const proportions = new Map<string, string>()

export function CachedNetworkImageEnhanced(props: CachedNetworkImageProps) {
  const { url, fit = 'cover', width, height, borderRadius, loading, broken } = props
  const [state, setState] = useState<{ readonly url: string; readonly is: 'there' | 'broken' }>()
  const is = url === '' ? 'broken' : state?.url === url ? state.is : 'coming'
  if (is === 'broken')
    return broken ?? <span className={styles.empty} style={{ width, height, borderRadius }} />
  const known = height === undefined ? proportions.get(url) : undefined
  return (
    <>
      {is === 'coming' && !known && loading}
      <img
        className={styles.picture}
        // Out of sight it loads all the same.
        data-coming={(is === 'coming' && !known && loading !== undefined) || undefined}
        style={{ width, height, borderRadius, objectFit: fit, aspectRatio: known }}
        src={url}
        alt=""
        draggable={false}
        decoding="async"
        referrerPolicy="no-referrer"
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
          if (naturalWidth > 0) proportions.set(url, `${naturalWidth} / ${naturalHeight}`)
          setState({ url, is: 'there' })
        }}
        onError={() => setState({ url, is: 'broken' })}
      />
    </>
  )
}

/** Stands in the place of a picture that cannot be had. */
export function BrokenPicture() {
  return (
    <span className={styles.broken} role="img" aria-label="图片无法加载">
      <svg
        viewBox="0 0 48 40"
        width="72"
        height="60"
        fill="none"
        stroke="currentColor"
        strokeWidth="2"
        aria-hidden
      >
        <path
          strokeLinejoin="round"
          strokeLinecap="round"
          d="M20 4H6a3 3 0 0 0-3 3v26a3 3 0 0 0 3 3h12l-3-8 6-5-4-7 6-5zM28 4h14a3 3 0 0 1 3 3v26a3 3 0 0 1-3 3H25l-3-7 7-6-4-7 6-5z"
        />
        <circle cx="36" cy="13" r="3" />
        <path strokeLinejoin="round" strokeLinecap="round" d="m8 31 6-8M32 31l5-6 5 6" />
      </svg>
    </span>
  )
}
