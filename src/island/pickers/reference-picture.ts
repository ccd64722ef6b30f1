/** The picture that an order starts from: one in the network, or one that the user has picked on the phone. */
import { useEffect, useState } from 'react'
import { device, type PickedFile } from '../../platform'

export interface ReferencePicture {
  /** Shows the picture; the server can read it only when there is no file. */
  readonly address: string
  readonly name: string
  readonly file?: PickedFile
}

/** A link must not name a file of the application and have it uploaded: only web addresses count. */
export function pictureFromLink(address: string | undefined): ReferencePicture | undefined {
  return address && /^https?:\/\//.test(address) ? { address, name: address } : undefined
}

/** Nothing when the user has picked none. */
export async function pickPicture(): Promise<ReferencePicture | undefined> {
  const [file] = await device().pickFiles({ accept: 'image/*' })
  if (!file) return undefined
  const content = new Blob([file.bytes.slice()], { type: file.type })
  return { address: URL.createObjectURL(content), name: file.name, file }
}

/** The form's picture. The memory of one that is replaced, or left with the form, is given back. */
export function useReferencePicture(initial?: string) {
  const [picture, setPicture] = useState(() => pictureFromLink(initial))
  useEffect(
    () => () => {
      if (picture?.file) URL.revokeObjectURL(picture.address)
    },
    [picture],
  )
  return [picture, setPicture] as const
}
