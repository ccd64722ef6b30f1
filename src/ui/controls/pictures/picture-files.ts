/** Pictures as files: read from wherever they are, and saved to the photo gallery. */
import { logger } from '../../../base'
import { device, type SharedFile } from '../../../platform'
import { covered } from '../../overlays/busy'
import { showErrorMessage, showSuccessMessage } from '../../overlays/toast'
import { text } from '../../texts'

const LONGEST_DOWNLOAD = 120_000

const TYPES: Readonly<Record<string, string>> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
}

/** Reads a picture by its address, in the network or in memory, or by its path on the device. */
export async function pictureFile(reference: string): Promise<SharedFile> {
  const isRemote = /^https?:/i.test(reference)
  const isInMemory = /^(data|blob):/i.test(reference)
  const path = isInMemory ? '' : isRemote ? new URL(reference).pathname : reference
  const name = path.slice(path.lastIndexOf('/') + 1)
  const extension = /\.(\w+)$/.exec(name)?.[1]?.toLowerCase() ?? ''
  if (!isRemote && !isInMemory) {
    return { name, type: TYPES[extension] ?? 'image/png', bytes: await device().files.read(reference) }
  }
  const answer = await fetchPicture(reference)
  if (!answer.ok) throw new Error(`The picture was refused with the status ${answer.status}.`)
  const content = await answer.blob()
  const type = TYPES[extension] ?? (content.type || 'image/png')
  const ending = Object.keys(TYPES).findLast(key => TYPES[key] === type) ?? 'png'
  return {
    name: extension in TYPES ? name : `${name || device().random.uuid()}.${ending}`,
    type,
    bytes: new Uint8Array(await content.arrayBuffer()),
  }
}

async function fetchPicture(address: string): Promise<Response> {
  const signal = AbortSignal.timeout(LONGEST_DOWNLOAD)
  try {
    return await fetch(address, { signal })
  } catch (error) {
    if (signal.aborted) throw error
    // The browser's copy of a picture that was only to be shown may lack the server's leave to read it.
    return fetch(address, { signal, cache: 'reload' })
  }
}

/** Saves a picture, and says how that went. */
export async function downloadPicture(reference: string): Promise<void> {
  const saved = pictureFile(reference).then(file => device().sharing.savePicture(file))
  try {
    await covered(saved, 'Downloading, please wait...')
  } catch (error) {
    logger.warn('The picture could not be saved', error)
    showErrorMessage('Image save failed, please try again later', { duration: 5000 })
    return
  }
  showSuccessMessage(text('operate-success'))
}
