/** The application's private files, reached by absolute paths such as "/documents/notes.db". */
export interface FileStore {
  exists(path: string): Promise<boolean>
  /** Length in bytes; fails with `FileNotFoundError` when there is no such file. */
  size(path: string): Promise<number>
  /** The whole content; fails with `FileNotFoundError` when there is no such file. */
  read(path: string): Promise<Uint8Array>
  /** Replaces the content, making the file (and its directories) when missing. */
  write(path: string, bytes: Uint8Array): Promise<void>
  /**
   * Adds to the end of the file, making it when missing. Completes when the bytes are with the medium, so that
   * they survive the end of the process. Calls for one path take effect in the order in which they were made.
   */
  append(path: string, bytes: Uint8Array): Promise<void>
  /**
   * Writes into the file itself: on a full disk, too, there is room for no more than was there. Whoever is killed in its
   * midst may leave neither the old content nor the new one. Fails with `FileNotFoundError` when there is no such file.
   */
  overwrite(path: string, bytes: Uint8Array): Promise<void>
  /** Puts the file `from` in the place of `to` in one step, replacing what was there. */
  move(from: string, to: string): Promise<void>
  /** Does nothing when there is no such file. */
  delete(path: string): Promise<void>
  /** Names of the files directly in a directory; none when it does not exist. */
  list(directory: string): Promise<string[]>
}

export class FileNotFoundError extends Error {
  override readonly name = 'FileNotFoundError'
  readonly path: string
  constructor(path: string) {
    super(`No such file: ${path}`)
    this.path = path
  }
}
