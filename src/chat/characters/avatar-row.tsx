/** The row of a form in which a character or a group gets its picture. */
import { PictureOutline } from 'antd-mobile-icons'
import { resolveImageProvider } from '../../base'
import { device } from '../../platform'
import { APIServer, ImageUploader } from '../../servers'
import {
  AvatarSelector,
  CachedNetworkImageEnhanced,
  EnhancedInput,
  openModalBottomSheet,
  RandomAvatar,
  text,
  useLoaded,
} from '../../ui'
import styles from './characters.module.css'

/** A web address, the path of a picked picture on the device, or the number from which a picture is drawn. */
export interface ChosenAvatar {
  readonly url?: string | undefined
  readonly id?: number | undefined
}

export function AvatarRow(props: {
  readonly avatar: ChosenAvatar
  /** Offered beside those of the server, so that the user can come back to it. */
  readonly own?: ChosenAvatar
  readonly onChange: (avatar: ChosenAvatar) => void
}) {
  const { avatar, own = {} } = props
  const presets = useLoaded(APIServer.avatars).data ?? []
  const choose = () =>
    openModalBottomSheet<void>(
      close => (
        <AvatarSelector
          usage="room"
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
    <EnhancedInput title={text('avatar')} value={<Preview avatar={avatar} />} onTap={() => void choose()} />
  )
}

function Preview({ avatar: { url, id } }: { readonly avatar: ChosenAvatar }) {
  const { data } = useLoaded(
    async () => (url === undefined ? undefined : await resolveImageProvider(url)),
    [url],
  )
  return (
    <span className={styles.avatar}>
      {id !== undefined ? (
        <RandomAvatar id={id} size={45} usage="room" />
      ) : data === undefined ? (
        <PictureOutline />
      ) : (
        <CachedNetworkImageEnhanced url={data} width={45} height={45} fit="cover" />
      )}
    </span>
  )
}

/** The address under which everybody sees the picture: one of the device is uploaded first. */
export async function publishAvatar(url: string | undefined): Promise<string | undefined> {
  if (url === undefined || /^https?:\/\//.test(url)) return url
  const name = url.slice(url.lastIndexOf('/') + 1)
  const file = { name, type: '', bytes: await device().files.read(url) }
  return (await ImageUploader.upload(file, 'avatar')).url
}
