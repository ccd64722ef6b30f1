/** Pictures and other files that the application keeps in its own directories. */
import { PathHelper, randomId } from '../base'
import { type DirectoryKind, device } from '../platform'
import type { FileName } from './stored-keys'

/** Where the device has a file of the table `FILES`. */
export async function pathOf(name: FileName): Promise<string> {
  const [directory] = name.split('/')
  return (await device().directory(directory as DirectoryKind)) + name.slice(directory.length)
}

/** Replaces the one temporary picture that is offered to the share sheet, and gives its path. */
export async function writeTempFile(bytes: Uint8Array): Promise<string> {
  const path = await pathOf('temporary/share-image.png')
  await device().files.write(path, bytes)
  return path
}

/** Keeps a picture that came as base64 text; gives its path within the documents directory. */
export async function writeImageFromBase64(base64: string): Promise<string> {
  const path = `cache/temp_${randomId()}.png`
  const bytes = Uint8Array.from(atob(base64), character => character.charCodeAt(0))
  await device().files.write(`${PathHelper.documentsPath}/${path}`, bytes)
  return path
}

/**
 * Copies a file into the documents directory under a new name with the same extension; gives the new path. It waits for
 * a picker that gives paths; the present one gives the files themselves, which `keepInAppDocs` takes.
 */
export async function copyExternalFileToAppDocs(path: string): Promise<string> {
  const { files } = device()
  if (!(await files.exists(path))) throw new Error(`External file not found at: ${path}`)
  return keepInAppDocs(path, await files.read(path))
}

/** The same for a file that the user has just picked. */
export async function keepInAppDocs(name: string, bytes: Uint8Array): Promise<string> {
  const extension = /\.([a-z0-9]+)$/i.exec(fileName(name))?.[1]
  const copy = `${PathHelper.documentsPath}/${randomId()}${extension ? `.${extension}` : ''}`
  await device().files.write(copy, bytes)
  return copy
}

export function removeExternalFile(path: string): Promise<void> {
  return device().files.delete(path)
}

export function filenameWithoutExt(path: string): string {
  const name = fileName(path)
  const end = name.lastIndexOf('.')
  return end < 0 ? name : name.slice(0, end)
}

const fileName = (path: string): string => path.slice(path.lastIndexOf('/') + 1)
