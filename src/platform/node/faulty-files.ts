/** For tests: a file store on which chosen writes go wrong. */
import type { FileStore } from '../files'

/** What happens at a write: it works, fails without effect, or fails after the first `tear` bytes were written. */
export type Fault = 'fail' | { readonly tear: number } | undefined

export interface WriteCall {
  /** 1 for the first write of all. */
  readonly number: number
  readonly operation: 'write' | 'append' | 'overwrite' | 'move' | 'delete'
  readonly path: string
}

/** Every change of a file is counted as a write; `faultAt` says what becomes of it. */
export function faultyFiles(files: FileStore, faultAt: (call: WriteCall) => Fault): FileStore {
  let count = 0

  async function change(
    operation: WriteCall['operation'],
    path: string,
    run: (tear?: number) => Promise<void>,
  ): Promise<void> {
    count += 1
    const fault = faultAt({ number: count, operation, path })
    if (!fault) return run()
    if (fault !== 'fail') await run(fault.tear)
    throw new Error(`Write ${count} failed: ${operation} ${path}`)
  }

  return {
    exists: path => files.exists(path),
    size: path => files.size(path),
    read: path => files.read(path),
    list: directory => files.list(directory),
    write: (path, bytes) => change('write', path, tear => files.write(path, bytes.subarray(0, tear))),
    append: (path, bytes) => change('append', path, tear => files.append(path, bytes.subarray(0, tear))),
    overwrite: (path, bytes) =>
      change('overwrite', path, tear => files.overwrite(path, bytes.subarray(0, tear))),
    move: (from, to) => change('move', to, () => files.move(from, to)),
    delete: path => change('delete', path, () => files.delete(path)),
  }
}
