/** The picture of a board: taken, looked at, then saved or shared. */
import { CloseOutline } from 'antd-mobile-icons'
import { useEffect, useState } from 'react'
import { configuration, logger } from '../../base'
import { captureArea, openModalBottomSheet, RepaintBoundaryUtils } from '../../ui'
import { DownloadIcon, ShareIcon } from './icons'
import styles from './share.module.css'

/** Takes the picture of an area and shows it. When that fails, nothing opens. */
export async function doShare(area: HTMLElement | null): Promise<void> {
  const picture = area && (await capturePng(area))
  if (!picture) return
  await openModalBottomSheet<void>(close => <Preview picture={picture} close={() => close()} />, {
    heightFactor: 'content',
    disableEvent: true,
  })
}

/** `data-capturing` on the area's frame shows what only pictures have, and lays out a page that is not shown. */
async function capturePng(area: HTMLElement): Promise<Uint8Array | undefined> {
  const frame = area.parentElement
  frame?.setAttribute('data-capturing', '')
  try {
    return await captureArea(area)
  } catch (error) {
    logger.error('The board could not be captured', error)
    return undefined
  } finally {
    frame?.removeAttribute('data-capturing')
  }
}

function Preview({ picture, close }: { readonly picture: Uint8Array; readonly close: () => void }) {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    const url = URL.createObjectURL(new Blob([picture as BlobPart], { type: 'image/png' }))
    setAddress(url)
    return () => URL.revokeObjectURL(url)
  }, [picture])
  const finish = (share: boolean) => {
    close()
    void RepaintBoundaryUtils.savePhoto(picture, share)
  }
  return (
    <div className={styles.preview}>
      <div className={styles.title}>
        截图预览
        <button type="button" className={styles.close} aria-label="关闭" onClick={close}>
          <CloseOutline />
        </button>
      </div>
      <div className={styles.picture}>{address && <img src={address} alt="截图" />}</div>
      <div className={styles.actions}>
        <button type="button" onClick={() => finish(false)}>
          <DownloadIcon />
          保存
        </button>
        <button type="button" className={styles.share} onClick={() => finish(true)}>
          <ShareIcon />
          分享
        </button>
      </div>
    </div>
  )
}

/** The last line of a picture; the screen does not show it. */
export function Watermark() {
  return <div className={styles.watermark}>瓴枢 - {configuration().webSite.replace(/^https?:\/\//, '')}</div>
}
