/** Hands the files attached to a chat's first message from the page that asks to the page that sends. */
import type { PickedFile } from '../platform'

/** A file attached to a chat message; the base64 text is there once a picture has been prepared for sending. */
export interface FileUpload {
  readonly file: PickedFile
  readonly base64?: string
}

export const GlobalStore: { uploads: FileUpload[] } = { uploads: [] }
