/** Makes pictures small enough to be sent. */
import type { PictureLimits } from '../device'

const QUALITY = 0.8

export async function shrinkPicture(bytes: Uint8Array, { side, size }: PictureLimits): Promise<Uint8Array> {
  const picture = await createImageBitmap(new Blob([bytes.slice()]))
  try {
    let scale = Math.min(1, side / Math.min(picture.width, picture.height))
    for (;;) {
      const jpeg = await draw(picture, scale)
      if (jpeg.size <= size) return new Uint8Array(await jpeg.arrayBuffer())
      scale *= Math.min(0.9, Math.sqrt(size / jpeg.size))
    }
  } finally {
    picture.close()
  }
}

function draw(picture: ImageBitmap, scale: number): Promise<Blob> {
  const width = Math.max(1, Math.round(picture.width * scale))
  const height = Math.max(1, Math.round(picture.height * scale))
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('This browser cannot draw pictures.')
  // JPEG knows no transparency and would show it black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, width, height)
  return canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY })
}
