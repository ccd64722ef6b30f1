/** Puts pictures and files where the AI server can read them: into the object storage that it names. */
import { configuration, logger } from '../base'
import { device, type PickedFile } from '../platform'
import { uploadInit } from './ai/uploads'
import { RequestError } from './errors'

export interface UploadedFile {
  readonly url: string
}

const MEGABYTE = 1024 * 1024

export const ImageUploader = {
  /** `usage` is "avatar" for avatars. */
  async upload(file: PickedFile, usage?: string): Promise<UploadedFile> {
    return QiniuUploader.upload(file.name, await shrink(file.bytes, 1024, 2 * MEGABYTE), usage)
  },

  async uploadData(bytes: Uint8Array): Promise<UploadedFile> {
    return QiniuUploader.upload(`${device().random.uuid()}.jpg`, await shrink(bytes, 1024, 2 * MEGABYTE))
  },

  /** The picture as an address that holds it whole, for requests that carry it along. */
  async base64(bytes: Uint8Array, size = MEGABYTE): Promise<string> {
    const picture = await shrink(bytes, 512, size)
    let binary = ''
    for (const byte of picture) binary += String.fromCharCode(byte)
    // The servers know pictures by this beginning, whatever their encoding.
    return `data:image/png;base64,${btoa(binary)}`
  },
}

export const QiniuUploader = {
  /** Files of a conversation go as they are. */
  uploadFile(file: PickedFile): Promise<UploadedFile> {
    return QiniuUploader.upload(file.name, file.bytes, 'document')
  },

  async upload(path: string, bytes: Uint8Array, usage?: string): Promise<UploadedFile> {
    const name = path.slice(path.lastIndexOf('/') + 1)
    const { uploaded, key, token, url } = await uploadInit(name, bytes.length, usage)
    if (!uploaded) await put(new File([bytes.slice()], name), key, token)
    return { url }
  },
}

async function put(file: File, key: string, token: string): Promise<void> {
  const { upload } = await import('qiniu-js')
  const { uploadAddress } = configuration()
  const address = uploadAddress ? new URL(uploadAddress) : undefined
  const host = address && { uphost: address.host, upprotocol: address.protocol as 'https:' | 'http:' }
  const options = { chunkSize: 4, concurrentRequestLimit: 5, disableStatisticsReport: true, ...host }
  await new Promise<void>((resolve, reject) => {
    upload(file, key, token, {}, options).subscribe({
      error: error => {
        logger.error('An upload failed', error)
        // What the vendor's client throws is no `Error`.
        reject(new RequestError(error.message, { cause: error }))
      },
      complete: () => resolve(),
    })
  })
}

async function shrink(bytes: Uint8Array, side: number, size: number): Promise<Uint8Array> {
  try {
    const picture = await device().shrinkPicture(bytes, { side, size })
    if (picture.length > 0) return picture
  } catch (error) {
    throw new RequestError('图片读取失败', { cause: error })
  }
  throw new RequestError('图片读取失败')
}
