/** The pictures of a message: two in a row, an odd last one as wide as both. */
import { ImageProviderPreviewer, NetworkImagePreviewer } from '../../ui'
import styles from './message.module.css'

export function FileUploadPreview({ images }: { readonly images: readonly string[] }) {
  return (
    <div className={styles.pictures} data-single={images.length === 1 || undefined}>
      {images.map((image, index) => (
        <Picture key={index} image={image} />
      ))}
    </div>
  )
}

function Picture({ image }: { readonly image: string }) {
  if (/^https?:\/\//i.test(image)) return <NetworkImagePreviewer url={image} imageOnly />
  return image.startsWith('data:image/') ? <ImageProviderPreviewer image={image} /> : null
}
