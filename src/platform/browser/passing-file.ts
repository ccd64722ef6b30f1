/** Files that last as long as a request: the browser reads them while it sends, and again if it sends once more. */

/** The body of one request. A request that is sent again after the file has been removed has nothing to send. */
export interface PassingFile {
  readonly file: Blob
  /** Never fails. */
  remove(): Promise<void>
}

/** The storage empties this folder at every start, so that nothing stays that a killed application has left there. */
export const UNFINISHED = '.unfinished'

export async function makePassingFile(content: Uint8Array<ArrayBuffer>): Promise<PassingFile> {
  const root = await navigator.storage.getDirectory()
  const folder = await root.getDirectoryHandle(UNFINISHED, { create: true })
  const name = crypto.randomUUID()
  const handle = await folder.getFileHandle(name, { create: true })
  // What cannot be removed now goes with the next start.
  const remove = () => folder.removeEntry(name).catch(() => undefined)
  try {
    const writer = await handle.createWritable()
    await writer.write(content)
    await writer.close()
    return { file: await handle.getFile(), remove }
  } catch (error) {
    await remove()
    throw error
  }
}
