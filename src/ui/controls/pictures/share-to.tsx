/** Hands a text or a picture on: to WeChat, when the phone has it, or to any other application. */
import { logger, PlatformTool } from '../../../base'
import { device, type SharedFile } from '../../../platform'
import { covered } from '../../overlays/busy'
import { openModalBottomSheet } from '../../overlays/sheet'
import { showErrorMessage, showSuccessMessage } from '../../overlays/toast'
import { type TextKey, text } from '../../texts'
import styles from './pictures.module.css'

export interface ShareOptions {
  /** Addresses, or paths on the device; the first one is shared in the place of the text. */
  readonly images?: readonly string[]
  readonly title?: string
}

/** Completes when the content has been handed over, or the choice of where to has been offered. */
export async function shareTo(content: string, { images = [], title }: ShareOptions = {}): Promise<void> {
  try {
    const picture = images[0] === undefined ? undefined : await fetched(images[0])
    if (PlatformTool.isAndroid() && (await device().wechat.isInstalled())) {
      void openModalBottomSheet<void>(
        close => <Targets content={content} picture={picture} title={title} close={() => close()} />,
        { heightFactor: 0.25 },
      )
    } else await shareBySystem(content, picture, title)
  } catch (error) {
    tellFailure(error)
  }
}

/** A share sheet that is open waits for no network. */
async function fetched(image: string): Promise<SharedFile> {
  const { pictureFile } = await import('./picture-files')
  if (!/^https?:/i.test(image)) return pictureFile(image)
  return covered(pictureFile(image))
}

async function shareBySystem(
  content: string,
  picture: SharedFile | undefined,
  title: string | undefined,
): Promise<void> {
  const { sharing } = device()
  if (picture) await sharing.shareFile(picture, title)
  else if ((await sharing.shareText(content, title)) === 'copied') showSuccessMessage(text('text-copied'))
}

function tellFailure(error: unknown): void {
  logger.warn('Nothing could be shared', error)
  showErrorMessage('分享失败！')
}

interface Target {
  readonly label: TextKey
  readonly ground: string
  readonly icon: string
  /** Without a scene the system shares. */
  readonly scene?: 'timeline' | 'session'
}

const TARGETS: readonly Target[] = [
  {
    label: 'share-to-wechat-q',
    ground: '#5B8DEF',
    icon: 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16zM12 4l3.5 6M19 9l-5.5 4.5M18.5 16.5 12 15M11 20l-2.5-6M5 15l5-5M5.7 7.2 13 9',
    scene: 'timeline',
  },
  {
    label: 'share-to-wechat',
    ground: '#2FB65A',
    icon: 'M10 4c-4 0-7 2.6-7 5.8 0 1.8 1 3.4 2.6 4.5L5 17l2.8-1.5c.7.2 1.4.3 2.2.3M21 14.5c0-2.7-2.6-4.8-5.7-4.8s-5.6 2.1-5.6 4.8 2.5 4.8 5.6 4.8c.6 0 1.2-.1 1.8-.3L19.5 20l-.5-2.1c1.2-.8 2-2 2-3.4z',
    scene: 'session',
  },
  {
    label: 'share-to-other-apps',
    ground: '#E6AD3A',
    icon: 'M12 15V4M8 7.5 12 3.5l4 4M7 11H5v9h14v-9h-2',
  },
]

function Targets(props: {
  readonly content: string
  readonly picture: SharedFile | undefined
  readonly title: string | undefined
  readonly close: () => void
}) {
  const { content, picture, title, close } = props
  const share = async (scene: Target['scene']) => {
    try {
      if (!scene) await shareBySystem(content, picture, title)
      else if (!(await device().wechat.share({ scene, text: content, title: title ?? content, picture }))) {
        throw new Error('WeChat has refused to share.')
      }
    } catch (error) {
      tellFailure(error)
    } finally {
      close()
    }
  }
  return (
    <div className={styles.targets}>
      {TARGETS.map(({ label, ground, icon, scene }) => (
        <button key={label} type="button" onClick={() => void share(scene)}>
          <svg viewBox="-5 -5 34 34" width="40" height="40" style={{ background: ground }} aria-hidden>
            <path
              d={icon}
              fill="none"
              stroke="#ffffff"
              strokeWidth="1.8"
              strokeLinecap="round"
              strokeLinejoin="round"
            />
          </svg>
          {text(label)}
        </button>
      ))}
    </div>
  )
}
