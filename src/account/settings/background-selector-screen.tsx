/** The picture behind the pages of the AI half: none, one that the server offers, or the user's own; and its blur. */
import { Slider } from 'antd-mobile'
import { CameraOutline } from 'antd-mobile-icons'
import { type ReactNode, useEffect, useState } from 'react'
import { logger, provided, resolveImageProvider } from '../../base'
import { keepInAppDocs, removeExternalFile, SettingRepository } from '../../local'
import { device } from '../../platform'
import { AiApi } from '../../servers'
import {
  CachedNetworkImageEnhanced,
  EnhancedButton,
  feel,
  LoadedView,
  Page,
  showErrorMessage,
  showSuccessMessage,
  text,
  useBusy,
  useLoaded,
} from '../../ui'
import styles from './background-selector-screen.module.css'

const PICTURE = 'background-image'
const BLUR = 'background-image-blur'
/** A phone's photograph in full size would slow down every page that it lies under. */
const LARGEST = { side: 1440, size: 2_000_000 }

/** A reference as it is stored, or the bytes of a picture that was picked and is not kept yet. */
type Choice = string | Uint8Array

const isFile = (reference: string): boolean => reference !== '' && !reference.startsWith('http')

export function BackgroundSelectorScreen() {
  const settings = provided(SettingRepository)
  const [choice, setChoice] = useState<Choice>(() => settings.stringDefault(PICTURE, ''))
  const [blur, setBlur] = useState(() => settings.doubleDefault(BLUR, 10))
  const picking = useBusy()
  const saving = useBusy()
  const { data, failure, reload } = useLoaded(AiApi.backgrounds)

  const pick = async () => {
    feel()
    const [file] = await device().pickFiles({ accept: 'image/*' })
    if (file) setChoice(await device().shrinkPicture(file.bytes, LARGEST))
  }
  const refuse = (error: unknown) => {
    logger.warn('The picked file cannot be shown', error)
    showErrorMessage('无法读取该图片，请选择其他图片')
  }

  /** The setting never names a file that is not there. */
  const save = async () => {
    const before = settings.stringDefault(PICTURE, '')
    const next = typeof choice === 'string' ? choice : await keepInAppDocs('background.jpg', choice)
    await settings.setAll({ [PICTURE]: next, [BLUR]: blur.toFixed(1) })
    setChoice(next)
    showSuccessMessage(text('operate-success'))
    if (before === next || !isFile(before)) return
    await removeExternalFile(before).catch(error => logger.warn('An old picture was not deleted', error))
  }

  return (
    <Page>
      <div className={styles.content}>
        <h2 className={styles.heading}>图片选择</h2>
        <LoadedView data={data} failure={failure} onRetry={reload}>
          {pictures => (
            <div className={styles.grid}>
              <Tile
                isChosen={choice === ''}
                onTap={() => {
                  setChoice('')
                  setBlur(0)
                }}
              >
                <span className={styles.system}>跟随系统</span>
              </Tile>
              {pictures.map(({ url, preview }, index) => (
                <Tile
                  key={url}
                  label={`图片 ${index + 1}`}
                  isChosen={choice === url}
                  onTap={() => setChoice(url)}
                >
                  <CachedNetworkImageEnhanced url={preview} width="100%" height="100%" />
                </Tile>
              ))}
              <Tile
                isChosen={typeof choice !== 'string' || isFile(choice)}
                onTap={() => void picking.run(pick, { onFailure: refuse })}
              >
                <CameraOutline fontSize={22} />
                {text('custom')}
              </Tile>
            </div>
          )}
        </LoadedView>
        <h2 className={styles.heading}>图片预览</h2>
        <Preview choice={choice} blur={blur} />
        <div className={styles.row}>
          模糊程度<span>{blur.toFixed(0)}</span>
        </div>
        <Slider
          className={styles.slider}
          min={0}
          max={50}
          step={5}
          value={blur}
          onChange={value => setBlur(value as number)}
          popover={value => (value === 0 ? '无模糊' : `模糊程度：${value.toFixed(0)}`)}
        />
        <div className={styles.save}>
          <EnhancedButton title={text('save')} onPressed={() => void saving.run(save)} />
        </div>
      </div>
    </Page>
  )
}

function Tile(props: {
  readonly label?: string
  readonly isChosen: boolean
  readonly onTap: () => void
  readonly children: ReactNode
}) {
  return (
    <button
      type="button"
      className={styles.tile}
      aria-label={props.label}
      aria-pressed={props.isChosen}
      onClick={props.onTap}
    >
      {props.children}
    </button>
  )
}

/** Held, it shows the picture without the blur. */
function Preview({ choice, blur }: { readonly choice: Choice; readonly blur: number }) {
  const address = useAddress(choice)
  const [isHeld, setHeld] = useState(false)
  const release = () => setHeld(false)
  return (
    <div
      className={styles.preview}
      data-held={isHeld || undefined}
      onPointerDown={() => setHeld(true)}
      onPointerUp={release}
      onPointerLeave={release}
      onPointerCancel={release}
      onContextMenu={event => event.preventDefault()}
    >
      {address && (
        <div
          className={styles.picture}
          style={{
            backgroundImage: `url("${address}")`,
            filter: `blur(${isHeld ? 0 : blur}px)`,
            inset: -2 * blur,
          }}
        />
      )}
    </div>
  )
}

function useAddress(choice: Choice): string | undefined {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    setAddress(undefined)
    if (choice === '') return
    if (typeof choice !== 'string') {
      const own = URL.createObjectURL(new Blob([choice.slice()]))
      setAddress(own)
      return () => URL.revokeObjectURL(own)
    }
    let isGone = false
    resolveImageProvider(choice).then(
      found => isGone || setAddress(found),
      error => logger.warn('The background picture could not be read', error),
    )
    return () => {
      isGone = true
    }
  }, [choice])
  return address
}
