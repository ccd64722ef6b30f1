/** Pictures that open in full when they are tapped, the page that shows them so, and the one from which they are shared. */
import { ImageViewer } from 'antd-mobile'
import { DownlandOutline } from 'antd-mobile-icons'
import { type ReactNode, useEffect, useState } from 'react'
import { imageURL, logger, resolveImageProvider } from '../../../base'
import { LineIcon } from '../../look/line-icon'
import { navigator } from '../../pages/navigator'
import { Page, PageAction } from '../../pages/page'
import { text } from '../../texts'
import { ColumnBlock, LoadingIndicator } from '../blocks'
import { ACTION_ICON, OPEN_ICON, SHARE_ICON } from '../icons'
import { TextItem } from '../text-item'
import { openImageWorkflowActionDialog } from './actions'
import { BeforeAndAfter } from './before-and-after'
import { BrokenPicture, CachedNetworkImageEnhanced } from './picture'
import { downloadPicture } from './picture-files'
import styles from './pictures.module.css'
import { SharePage } from './share-page'

const RADIUS = 8

export interface NetworkImagePreviewerProps {
  /** The picture in full size. */
  readonly url: string
  /** A smaller one, shown in its place. */
  readonly preview?: string
  /** The picture that this one was made from: both are shown, to be compared. */
  readonly source?: string
  /** Without the frame and its buttons. */
  readonly imageOnly?: boolean
  /** A tap does not open it in full. */
  readonly tapDisabled?: boolean
  readonly borderRadius?: number | string
}

export function NetworkImagePreviewer(props: NetworkImagePreviewerProps) {
  const { url, preview, source, imageOnly = false, borderRadius = RADIUS } = props
  const shown = preview ?? url
  const corners = imageOnly ? borderRadius : `${RADIUS}px ${RADIUS}px 0 0`
  const picture = source ? (
    <BeforeAndAfter
      before={imageURL(source, 'thumb')}
      after={imageURL(shown, 'thumb')}
      borderRadius={corners}
    />
  ) : (
    <Tappable
      borderRadius={corners}
      onTap={
        props.tapDisabled
          ? undefined
          : () => openImagePreviewDialog(shown, { imageUrl: shown, originalURL: preview && url })
      }
    >
      <CachedNetworkImageEnhanced
        url={shown}
        loading={
          <span className={styles.loading}>
            <LoadingIndicator message={text('processing-wait')} />
          </span>
        }
        broken={<BrokenPicture />}
      />
    </Tappable>
  )
  if (imageOnly) return picture
  return (
    <div className={styles.card}>
      {picture}
      <div className={styles.buttons}>
        <CardButton path={SHARE_ICON} title={text('share')} onTap={() => sharePictures([url])} />
        <CardButton
          path={ACTION_ICON}
          title={text('shortcut')}
          onTap={() => void openImageWorkflowActionDialog(url)}
        />
        <CardButton
          path={OPEN_ICON}
          title={text('preview')}
          onTap={() => openImagePreviewDialog(url, { imageUrl: url })}
        />
      </div>
    </div>
  )
}

function CardButton(props: { readonly path: string; readonly title: string; readonly onTap: () => void }) {
  return (
    <button type="button" onClick={props.onTap}>
      <LineIcon path={props.path} size={14} />
      {props.title}
    </button>
  )
}

/** Spans all through: pictures stand in paragraphs, too. */
function Tappable(props: {
  readonly borderRadius?: number | string
  readonly onTap: (() => void) | undefined
  readonly children: ReactNode
}) {
  const { onTap, borderRadius = RADIUS } = props
  if (!onTap) {
    return (
      <span className={styles.frame} style={{ borderRadius }}>
        {props.children}
      </span>
    )
  }
  return (
    <button
      type="button"
      className={styles.frame}
      style={{ borderRadius }}
      aria-label="查看图片"
      onClick={event => {
        event.stopPropagation()
        onTap()
      }}
    >
      {props.children}
    </button>
  )
}

/** A picture in memory, given by its "data:" or "blob:" address. */
export function ImageProviderPreviewer(props: {
  readonly image: string
  readonly borderRadius?: number | string
}) {
  const { image } = props
  return (
    <Tappable borderRadius={props.borderRadius} onTap={() => openImagePreviewDialog(image)}>
      <CachedNetworkImageEnhanced url={image} broken={<BrokenPicture />} />
    </Tappable>
  )
}

/** A picture that the application keeps among its files. */
export function StoredPicturePreviewer({ path }: { readonly path: string }) {
  const [image, setImage] = useState<string | null>()
  useEffect(() => {
    let isWanted = true
    resolveImageProvider(path).then(
      address => isWanted && setImage(address),
      error => {
        logger.warn('A stored picture could not be read', error)
        if (isWanted) setImage(null)
      },
    )
    return () => {
      isWanted = false
    }
  }, [path])
  if (image === undefined) return null
  return image === null ? <BrokenPicture /> : <ImageProviderPreviewer image={image} />
}

function sharePictures(images: readonly string[]): void {
  void navigator.pushPage(<GalleryItemShareScreen images={images} />)
}

export interface GalleryItemShareProps {
  readonly images: readonly string[]
  readonly prompt?: string | null
  readonly negativePrompt?: string | null
}

/** Shares pictures that were drawn, with the words that they were drawn from. */
export function GalleryItemShareScreen({ images, prompt, negativePrompt }: GalleryItemShareProps) {
  return (
    <SharePage maxWidth={500}>
      {images.map(image => (
        <NetworkImagePreviewer
          key={image}
          url={image}
          preview={imageURL(image, 'thumb')}
          imageOnly
          tapDisabled
          borderRadius={0}
        />
      ))}
      <div className={styles.prompts}>
        <ColumnBlock childSpacing={10} insets="15px" outerInsets="0" borderRadius={0}>
          {[
            prompt && <TextItem key="prompt" title="Prompt" text={prompt} />,
            negativePrompt && <TextItem key="negative" title="Negative Prompt" text={negativePrompt} />,
          ].filter(Boolean)}
        </ColumnBlock>
      </div>
    </SharePage>
  )
}

export interface ImagePreviewOptions {
  /** Where the picture can be shared from. */
  readonly imageUrl?: string
  /** Where the one in full size is downloaded from. */
  readonly originalURL?: string
}

/** Opens a page that shows the picture in full; it can be zoomed, shared and saved there. */
export function openImagePreviewDialog(image: string, options: ImagePreviewOptions = {}): void {
  const { imageUrl, originalURL } = options
  void navigator.pushPage(
    <Page
      scroll={false}
      withCross
      actions={
        <>
          {imageUrl !== undefined && (
            <PageAction label={text('share')} onPress={() => sharePictures([imageUrl])}>
              <LineIcon path={SHARE_ICON} size={18} />
            </PageAction>
          )}
          <PageAction
            label={text('save-to-local')}
            onPress={() => void downloadPicture(originalURL ?? imageUrl ?? image)}
          >
            <DownlandOutline fontSize={18} />
          </PageAction>
        </>
      }
    >
      <div className={styles.viewer}>
        <ImageViewer visible image={image} maxZoom={5} classNames={{ body: styles.viewerGround }} />
      </div>
    </Page>,
  )
}
