/** Shares pictures that were drawn, with the words that they were drawn from. */
import { imageURL } from '../../../base'
import { ColumnBlock } from '../blocks'
import { TextItem } from '../text-item'
import styles from './pictures.module.css'
import { NetworkImagePreviewer } from './preview'
import { SharePage } from './share-page'

export interface GalleryItemShareProps {
  /**
   * Each address also serves as the key of its picture, so they should differ from one another.
   */
  readonly images: readonly string[]
  readonly prompt?: string | null
  readonly negativePrompt?: string | null
}

/**
 * Shows the thumbnails, not the full pictures: the previewer prefers `preview` to `url`, and with
 * taps disabled and no buttons nothing here opens the full one. A prompt that is null, undefined
 * or empty is filtered out, so it leaves no titled row without text; with neither prompt the block
 * gets an empty list.
 */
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
