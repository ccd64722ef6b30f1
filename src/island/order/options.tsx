/** The options that several forms offer. */
import { Slider } from 'antd-mobile'
import { type ReactNode, useEffect, useRef } from 'react'
import { AiApi, type CreativeGallery, type CreativeIslandCapacity } from '../../servers'
import {
  digitsOnly,
  EnhancedInputSimple,
  EnhancedTextField,
  HelpButton,
  openListSelectDialog,
  Switch,
  text,
  useLoaded,
} from '../../ui'
import styles from './order.module.css'

/**
 * Supplies the rows and fields that order forms put together, and loads what a form needs from the
 * server. The inputs keep no values of their own: each shows what its form passes in and reports
 * changes through onChanged. The loading hook fetches the capacity and, if asked for, a gallery
 * entry side by side, and hands both to the form once they have arrived. It also returns a notice
 * with a retry button for whichever part failed.
 */
export const HelpIcon = ({ help }: { readonly help: string }) => (
  <HelpButton help={help} className={styles.help} />
)

/**
 * The shared layout of a title, its help button and one control; the control itself decides how it
 * fills the rest of the line.
 */
function Row(props: { readonly title: string; readonly help: string; readonly children: ReactNode }) {
  return (
    <div className={styles.row}>
      <span className={styles.rowTitle}>{props.title}</span>
      <HelpIcon help={props.help} />
      {props.children}
    </div>
  )
}

export function AiRewriteSwitch(props: {
  readonly value: boolean
  readonly onChanged: (value: boolean) => void
}) {
  return (
    <Row title={text('smart-optimization')} help={text('once-enabled-smart-optimization')}>
      <span className={styles.rowEnd}>
        <Switch checked={props.value} onChange={props.onChanged} aria-label={text('smart-optimization')} />
      </span>
    </Row>
  )
}

/**
 * The range begins at 0, which forms can use for "automatic", as the film options do. The caller
 * writes the text behind the slider, so it must derive it from the same value. Rounding to two
 * decimals turns a sum such as 0.15000000000000002 into 0.15 before the form stores it.
 */
export function SliderRow(props: {
  readonly title: string
  readonly help: string
  readonly value: number
  readonly max: number
  readonly step: number
  readonly onChanged: (value: number) => void
  /** Stands behind the slider. */
  readonly shown: string
  /** Stands over the thumb while it moves. */
  readonly label?: (value: number) => string
}) {
  // Without a label function the popover is simply switched on, and the slider shows its plain
  // value there.
  const { max, step, onChanged, label } = props
  return (
    <Row title={props.title} help={props.help}>
      <Slider
        className={styles.slider}
        min={0}
        max={max}
        step={step}
        value={props.value}
        popover={label ?? true}
        // Steps of a twentieth add up to long fractions.
        onChange={value => onChanged(Number((value as number).toFixed(2)))}
      />
      <span className={styles.sliderValue}>{props.shown}</span>
    </Row>
  )
}

/**
 * Offers 1 to 4 pictures, with the present count marked in the list. The form hears of a count
 * only when one is picked.
 */
export function ImageCountRow(props: {
  readonly value: number
  readonly onChanged: (count: number) => void
}) {
  const choose = () =>
    openListSelectDialog(
      [1, 2, 3, 4].map(count => ({ title: String(count), value: count })),
      ({ value }) => {
        props.onChanged(value)
        return true
      },
      { heightFactor: 0.4, value: props.value },
    )
  return <EnhancedInputSimple title={text('image-count')} value={String(props.value)} onTap={choose} />
}

/**
 * The seed stays text while it is edited, so that an empty field differs from a typed 0. Its size
 * is not checked here: a form passes the text to readSeed, which gives null for an empty field and
 * refuses numbers above its limit.
 */
export function SeedField(props: { readonly value: string; readonly onChanged: (digits: string) => void }) {
  return (
    <EnhancedTextField
      labelText="Seed"
      hintText="默认随机"
      textAlign="end"
      inputMode="numeric"
      inputFormatter={digitsOnly}
      maxLines={1}
      value={props.value}
      onChanged={props.onChanged}
    />
  )
}

export function NegativePromptField(props: {
  readonly value: string
  readonly onChanged: (text: string) => void
}) {
  return (
    <div className={styles.field}>
      <EnhancedTextField
        labelText={text('exclude-contents')}
        labelPosition="top"
        hintText={text('unwanted-elements')}
        maxLength={500}
        minLines={3}
        maxLines={5}
        value={props.value}
        onChanged={props.onChanged}
      />
    </div>
  )
}

/** What the chosen way of drawing offers, and the entry of the gallery that is to be drawn once more. */
export function useOffer(options: {
  readonly mode: string
  readonly id: string
  /**
   * Undefined and 0 both mean that nothing is to be copied; then no entry is requested and onCopy
   * is not called.
   */
  readonly galleryCopyId: number | undefined
  /** Called when both are there. */
  readonly onCopy: (entry: CreativeGallery, capacity: CreativeIslandCapacity) => void
}) {
  const { mode, id, galleryCopyId = 0, onCopy } = options
  const offer = useLoaded(() => AiApi.creativeIslandCapacity(mode, id))
  // An entry that has been withdrawn meanwhile must not keep the options away.
  const copied = useLoaded(async () =>
    galleryCopyId > 0 ? (await AiApi.creativeGalleryItem(galleryCopyId)).data : null,
  )
  // Holds the callback of the latest render. Callers may pass a new function each time; as a
  // dependency of the effect below it would run the copy again after every render and overwrite
  // what the user has changed since.
  const latest = useRef(onCopy)
  latest.current = onCopy
  const { data: capacity } = offer
  const { data: entry } = copied
  // The two answers may arrive in either order, and the copy waits for the second. It runs again
  // when either object is replaced, for instance by a reload.
  useEffect(() => {
    if (entry && capacity) latest.current(entry, capacity)
  }, [entry, capacity])
  // The parts fail and are retried separately, so a lost gallery entry leaves the capacity usable.
  const notice = (
    <>
      {offer.failure !== undefined && <MissingPart what="更多选项未能加载" onRetry={offer.reload} />}
      {copied.failure !== undefined && <MissingPart what="同款设置未能加载" onRetry={copied.reload} />}
    </>
  )
  return { capacity, notice }
}

function MissingPart(props: { readonly what: string; readonly onRetry: () => Promise<void> }) {
  return (
    <div className={styles.notice} role="alert">
      {props.what}
      <button type="button" onClick={() => void props.onRetry()}>
        重试
      </button>
    </div>
  )
}
