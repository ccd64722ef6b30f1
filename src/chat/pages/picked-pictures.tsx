/** The pictures that go with the next question: picked, shown with a way to take them back, and made ready. */
import { CameraOutline, CloseOutline } from 'antd-mobile-icons'
import { type Dispatch, type SetStateAction, useEffect, useState } from 'react'
import { device, type PickedFile } from '../../platform'
import { ImageUploader } from '../../servers'
import { covered, feel, showError, showSuccessMessage, text } from '../../ui'
import styles from './picked-pictures.module.css'

const MOST = 4

/** The base64 text is there once the picture has been prepared for sending. */
export interface PickedPicture {
  readonly file: PickedFile
  readonly base64?: string
}

export interface PickedPictures {
  readonly pictures: readonly PickedPicture[]
  readonly set: Dispatch<SetStateAction<readonly PickedPicture[]>>
}

export function usePickedPictures(): PickedPictures {
  const [pictures, set] = useState<readonly PickedPicture[]>([])
  return { pictures, set }
}

/** The parameters of a path are texts: the pictures of a question that the next page will ask wait here. */
let handedOver: readonly PickedPicture[] = []

export function handOver(pictures: readonly PickedPicture[]): void {
  handedOver = pictures
}

export function takeHandedOver(): readonly PickedPicture[] {
  const pictures = handedOver
  handedOver = []
  return pictures
}

/** Gives each picture the text by which it is sent. Fails for one that cannot be read. */
export async function makeReady(pictures: readonly PickedPicture[]): Promise<PickedPicture[]> {
  if (pictures.length === 0) return []
  const ready = pictures.map(async picture => ({
    ...picture,
    base64: picture.base64 ?? (await ImageUploader.base64(picture.file.bytes)),
  }))
  return covered(Promise.all(ready), text('image-uploading'))
}

export function PictureButton({ pictures, set }: PickedPictures) {
  const pick = async () => {
    feel()
    if (pictures.length >= MOST) {
      showSuccessMessage(text('upload-image-limit-4'))
      return
    }
    try {
      const files = await device().pickFiles({ accept: 'image/*', multiple: true })
      set(before => [...before, ...files.map(file => ({ file }))].slice(0, MOST))
    } catch (error) {
      showError(error)
    }
  }
  return (
    <button type="button" className={styles.button} aria-label="添加图片" onClick={() => void pick()}>
      <CameraOutline />
    </button>
  )
}

export function PictureStrip({ pictures, set }: PickedPictures) {
  if (pictures.length === 0) return null
  return (
    <ul className={styles.strip} aria-label="图片">
      {pictures.map((picture, index) => (
        <li key={index}>
          <Preview bytes={picture.file.bytes} />
          <button
            type="button"
            aria-label="移除图片"
            onClick={() => set(pictures.filter((_, place) => place !== index))}
          >
            <CloseOutline />
          </button>
        </li>
      ))}
    </ul>
  )
}

function Preview({ bytes }: { readonly bytes: Uint8Array }) {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    const made = URL.createObjectURL(new Blob([bytes.slice()]))
    setAddress(made)
    return () => URL.revokeObjectURL(made)
  }, [bytes])
  return <img src={address} alt="" />
}
