/** The picture of a card, in the size that walls show. Until it is there, its place is kept. */
import { imageURL } from '../../base'
import { BrokenPicture, CachedNetworkImageEnhanced } from '../../ui'
import styles from './galleries.module.css'

export function CardPicture({ address }: { readonly address: string }) {
  const broken = (
    <span className={styles.broken}>
      <BrokenPicture />
    </span>
  )
  return (
    <CachedNetworkImageEnhanced
      url={imageURL(address, 'thumb_500')}
      width="100%"
      loading={<span className={styles.coming} />}
      broken={broken}
    />
  )
}
