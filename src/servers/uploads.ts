/** Puts pictures and files where the AI server can read them: into the object storage that it names. */
import { configuration, logger, MINUTE } from '../base'
import { device, type PickedFile } from '../platform'
import { uploadInit } from './ai/uploads'
import { RequestError } from './errors'
import { requireNetwork } from './http/transport'

export interface UploadedFile {
  readonly url: string
}

export interface UploadOptions {
  /** "avatar" for avatars, "document" for the files of a conversation. */
  readonly usage?: string
  /** Stops the transfer. */
  readonly signal?: AbortSignal
}

const MEGABYTE = 1024 * 1024

export const ImageUploader = {
  async upload(file: PickedFile, options?: UploadOptions): Promise<UploadedFile> {
    return QiniuUploader.upload(file.name, await shrink(file.bytes, 1024, 2 * MEGABYTE), options)
  },

  /** For a picture that has no name. It waits for one that the application itself makes. */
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
  /** Files of a conversation go as they are. It waits for questions that take files along. */
  uploadFile(file: PickedFile): Promise<UploadedFile> {
    return QiniuUploader.upload(file.name, file.bytes, { usage: 'document' })
  },

  async upload(path: string, bytes: Uint8Array, options: UploadOptions = {}): Promise<UploadedFile> {
    requireNetwork()
    const name = path.slice(path.lastIndexOf('/') + 1)
    const { uploaded, key, token, url } = await uploadInit(name, bytes.length, options.usage)
    if (!uploaded) await put(new File([bytes.slice()], name), key, token, options.signal)
    return { url }
  },
}

/** Without progress for so long, an upload has failed: the storage may take a connection and never answer. */
const PATIENCE = MINUTE

async function put(file: File, key: string, token: string, signal?: AbortSignal): Promise<void> {
  const { upload } = await import('qiniu-js')
  const { uploadAddress } = configuration()
  const address = uploadAddress ? new URL(uploadAddress) : undefined
  const host = address && { uphost: address.host, upprotocol: address.protocol as 'https:' | 'http:' }
  const options = { chunkSize: 4, concurrentRequestLimit: 5, disableStatisticsReport: true, ...host }
  signal?.throwIfAborted()
  let timer: ReturnType<typeof setTimeout> | undefined
  let stop = (): void => undefined
  try {
    await new Promise<void>((resolve, reject) => {
      const wait = () => {
        clearTimeout(timer)
        timer = setTimeout(() => reject(new RequestError('上传超时，请检查网络后重试')), PATIENCE)
      }
      wait()
      signal?.addEventListener('abort', () => reject(signal.reason))
      const transfer = upload(file, key, token, {}, options).subscribe({
        next: wait,
        error: error => reject(failureOf(error)),
        complete: () => resolve(),
      })
      stop = () => transfer.unsubscribe()
    })
  } finally {
    clearTimeout(timer)
    stop()
  }
}

/** What the vendor's client throws is no `Error`, and speaks English. Its code is the HTTP status; 0: no connection. */
function failureOf(error: { readonly message: string; readonly code?: number }): RequestError {
  logger.error('An upload failed', error)
  const { code } = error
  if (code === 0) return new RequestError('网络异常，请检查你的网络！', { cause: error })
  return new RequestError(`文件上传失败，请稍后重试${code ? `（${code}）` : ''}`, { cause: error })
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
