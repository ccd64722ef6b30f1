/** The box that shows the picture an order starts from, and lets the user pick another one. */
import { CameraOutline } from 'antd-mobile-icons'
import type { ReactNode } from 'react'
import { imageURL, logger } from '../../base'
import { CachedNetworkImageEnhanced, feel, showErrorMessage, text } from '../../ui'
import styles from './pickers.module.css'
import { pickPicture, type ReferencePicture } from './reference-picture'

/**
 * Shows the form's picture in a button that opens the picker. The picture is held by the form, so
 * a new one appears only after onImageSelected has stored it. A picked file is shown from its
 * local address as it stands, while a network picture is requested through imageURL as a
 * thumbnail.
 */
export function ImageSelector(props: {
  readonly title: string
  readonly titleHelp?: ReactNode
  readonly picture: ReferencePicture | undefined
  readonly onImageSelected: (picture: ReferencePicture) => void
  /**
   * A number counts as pixels and a string is any CSS length; without either the box is 200 pixels
   * high.
   */
  readonly height?: number | string
}) {
  const { picture } = props
  const pick = async () => {
    feel()
    try {
      const picked = await pickPicture()
      // Closing the picker without a choice gives undefined, and the present picture stays.
      if (picked) props.onImageSelected(picked)
    } catch (error) {
      logger.warn('A picture could not be picked', error)
      showErrorMessage('图片读取失败')
    }
  }
  return (
    <div>
      <div className={styles.title}>
        {props.title}
        {props.titleHelp}
      </div>
      <button
        type="button"
        className={styles.box}
        style={{ height: props.height ?? 200 }}
        onClick={() => void pick()}
      >
        {picture && (
          <CachedNetworkImageEnhanced
            url={picture.file ? picture.address : imageURL(picture.address, 'thumb')}
            width="100%"
            height="100%"
          />
        )}
        <span className={picture ? styles.switch : styles.select}>
          <CameraOutline fontSize={picture ? 20 : 30} />
          {text(picture ? 'click-switch-image' : 'select-image')}
        </span>
      </button>
    </div>
  )
}
