/** The pictures of characters, groups, models and users: from the network, from the device, or drawn from a number. */
import { CameraOutline } from 'antd-mobile-icons'
import { toSvg } from 'jdenticon'
import { useState } from 'react'
import { configuration, logger, resolveImageProvider } from '../../base'
import { keepInAppDocs } from '../../local'
import { device } from '../../platform'
import { feel, showErrorMessage } from '../overlays/toast'
import { useLoaded } from '../pages/loaded'
import { text } from '../texts'
import styles from './avatars.module.css'
import { CachedNetworkImageEnhanced } from './pictures'

/** Where a numbered avatar is used. Those of users are drawn on the device, the others come from a service. */
export type AvatarUsage = 'user' | 'legacy' | 'room'

export interface Avatar {
  /** "random": drawn from its number. */
  readonly type: 'random' | 'network' | 'localFile'
  /** A web address, or the path of a file on the device. */
  readonly url?: string
  readonly id?: number
}

const DRAWN_SIZE = 100
const SERVED_SIZE = 500

export function RandomAvatar(props: {
  readonly id: number
  readonly size?: number
  readonly usage: AvatarUsage
}) {
  const { id, size, usage } = props
  if (usage === 'room') {
    const served = size ?? SERVED_SIZE
    const address = `${configuration().avatarService}/v1/images/random-avatar/${usage}/${id}/${served}`
    return <CachedNetworkImageEnhanced url={address} width={served} height={served} borderRadius={8} />
  }
  const side = size ?? DRAWN_SIZE
  return (
    <img
      className={styles.drawn}
      src={`data:image/svg+xml,${encodeURIComponent(toSvg(String(id), DRAWN_SIZE))}`}
      width={side}
      height={side}
      alt=""
    />
  )
}

export function RemoteAvatar({ url, size }: { readonly url: string; readonly size: number }) {
  return <CachedNetworkImageEnhanced url={url} width={size} height={size} fit="fill" borderRadius={8} />
}

const isWebAddress = (reference: string): boolean => reference.startsWith('http')

export interface AvatarSelectorProps {
  readonly onSelected: (avatar: Avatar) => void
  readonly selectedId?: number
  /** The web address, or the path on the device, of the picture chosen so far. */
  readonly selectedUrl?: string
  readonly randomIds?: readonly number[]
  readonly presetUrls?: readonly string[]
  readonly usage: AvatarUsage
}

/** Lets the user choose one of the offered avatars, or a picture of their own. */
export function AvatarSelector(props: AvatarSelectorProps) {
  const { onSelected, randomIds = [], presetUrls = [], usage } = props
  const [chosen, setChosen] = useState<Pick<Avatar, 'url' | 'id'>>({
    url: props.selectedUrl,
    id: props.selectedId,
  })
  const choose = (avatar: Avatar) => {
    setChosen(avatar)
    onSelected(avatar)
  }
  const pick = async () => {
    feel()
    try {
      const [file] = await device().pickFiles({ accept: 'image/*' })
      if (file) choose({ type: 'localFile', url: await keepInAppDocs(file.name, file.bytes) })
    } catch (error) {
      logger.warn('The picked avatar could not be kept', error)
      showErrorMessage('图片读取失败')
    }
  }
  const offered: readonly Avatar[] = [
    ...presetUrls.map(url => ({ type: 'network' as const, url })),
    ...randomIds.map(id => ({ type: 'random' as const, id })),
  ]
  return (
    <div className={styles.selector}>
      <button type="button" className={styles.custom} onClick={() => void pick()}>
        {chosen.url ? (
          <>
            <ChosenPicture reference={chosen.url} />
            <span className={styles.band}>{text('custom')}</span>
          </>
        ) : (
          <>
            <CameraOutline fontSize={30} />
            {text('custom')}
          </>
        )}
      </button>
      {offered.map(avatar => (
        <button
          key={avatar.url ?? avatar.id}
          type="button"
          className={styles.cell}
          aria-pressed={avatar.url === chosen.url && avatar.id === chosen.id}
          onClick={() => choose(avatar)}
        >
          {avatar.url === undefined ? (
            <RandomAvatar id={avatar.id!} size={80} usage={usage} />
          ) : (
            <CachedNetworkImageEnhanced
              url={avatar.url}
              fit="fill"
              width="100%"
              height="100%"
              borderRadius={8}
            />
          )}
        </button>
      ))}
    </div>
  )
}

function ChosenPicture({ reference }: { readonly reference: string }) {
  const { data } = useLoaded(
    async () => (isWebAddress(reference) ? reference : await resolveImageProvider(reference)),
    [reference],
  )
  if (data === undefined) return null
  return <CachedNetworkImageEnhanced url={data} width="100%" height="100%" borderRadius={8} />
}
