/** Addresses of pictures, and colours that the server sends as text. */
import { device } from '../platform'
import { configuration } from './configuration'

export const isImage = (address: string): boolean => /\.(jpg|jpeg|png|gif|webp)$/i.test(address)

/** The address of a picture in one of the sizes that the image host makes: "avatar", "thumb", "thumb_500". */
export function imageURL(address: string, style: string): string {
  const isOurs = address.startsWith(configuration().imageHost) && isImage(address)
  return isOurs && style !== '' ? `${address}-${style}` : address
}

const localPictures = new Map<string, Promise<string>>()

/** What an `img` shows for a picture reference: a web address in its small size, or a file of the application. */
export function resolveImageProvider(reference: string): Promise<string> {
  if (/^https?:\/\//.test(reference)) return Promise.resolve(imageURL(reference, 'thumb'))
  let address = localPictures.get(reference)
  if (!address) {
    address = device()
      .files.read(reference)
      .then(bytes => URL.createObjectURL(new Blob([bytes.slice()])))
    localPictures.set(reference, address)
    address.catch(() => localPictures.delete(reference))
  }
  return address
}

/** Reads "RRGGBB" or "AARRGGBB" as a CSS colour; a text that is neither gives black. */
export function stringToColor(text: string): string {
  const digits = text.length === 6 ? `ff${text}` : text
  if (!/^[0-9a-f]{8}$/i.test(digits)) return '#000000ff'
  return `#${digits.slice(2)}${digits.slice(0, 2)}`.toLowerCase()
}
