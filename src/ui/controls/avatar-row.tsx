/** The row of a form in which a character, a group or a model gets its picture. */
import { PictureOutline } from 'antd-mobile-icons'
import { resolveImageProvider } from '../../base'
import { device } from '../../platform'
import { AiApi, ImageUploader } from '../../servers'
import { openModalBottomSheet } from '../overlays/sheet'
import { useLoaded } from '../pages/loaded'
import { text } from '../texts'
import { AvatarSelector, type AvatarUsage, RandomAvatar } from './avatars'
import styles from './avatars.module.css'
import { CachedNetworkImageEnhanced } from './pictures'
import { EnhancedInput } from './text-fields'

/** A web address, the path of a picked picture on the device, or the number from which a picture is drawn. */
export interface ChosenAvatar {
  readonly url?: string | undefined
  readonly id?: number | undefined
}

export function AvatarRow(props: {
  readonly title?: string
  readonly usage: AvatarUsage
  readonly avatar: ChosenAvatar
  /** Offered beside those of the server, so that the user can come back to it. */
  readonly own?: ChosenAvatar
  readonly onChange: (avatar: ChosenAvatar) => void
}) {
  const { usage, avatar, own = {} } = props
  // Without those of the server, a picture of the device can still be picked.
  const presets = useLoaded(AiApi.avatars).data ?? []
  const choose = () =>
    openModalBottomSheet<void>(
      close => (
        <AvatarSelector
          usage={usage}
          selectedId={avatar.id}
          selectedUrl={avatar.url}
          randomIds={own.id === undefined ? [] : [own.id]}
          presetUrls={own.url === undefined ? presets : [...new Set([own.url, ...presets])]}
          onSelected={({ url, id }) => {
            props.onChange({ url, id })
            close()
          }}
        />
      ),
      { heightFactor: 0.8 },
    )
  return (
    <EnhancedInput
      title={props.title ?? text('avatar')}
      value={<Preview usage={usage} avatar={avatar} />}
      onTap={() => void choose()}
    />
  )
}

function Preview(props: { readonly usage: AvatarUsage; readonly avatar: ChosenAvatar }) {
  const { url, id } = props.avatar
  const { data } = useLoaded(
    async () => (url === undefined ? undefined : await resolveImageProvider(url)),
    [url],
  )
  return (
    <span className={styles.preview}>
      {id !== undefined ? (
        <RandomAvatar id={id} size={45} usage={props.usage} />
      ) : data === undefined ? (
        <PictureOutline />
      ) : (
        <CachedNetworkImageEnhanced url={data} width={45} height={45} fit="cover" />
      )}
    </span>
  )
}

/** A picture that has been picked on the device: nobody else can see it yet. */
export const isOnDevice = (url: string | null | undefined): url is string =>
  Boolean(url) && !/^https?:\/\//.test(url!)

/** The address under which everybody sees the picture: one of the device is uploaded first. */
export async function publishAvatar<Address extends string | null | undefined>(
  url: Address,
): Promise<Address | string> {
  if (!isOnDevice(url)) return url
  const name = url.slice(url.lastIndexOf('/') + 1)
  const file = { name, type: '', bytes: await device().files.read(url) }
  return (await ImageUploader.upload(file, { usage: 'avatar' })).url
}
