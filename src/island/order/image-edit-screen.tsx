/** Has one picture worked over by the server: made sharper, coloured, or turned into a short film. */
import { useState } from 'react'
import { AiApi } from '../../servers'
import { ColumnBlock, type PathParameters, showErrorMessage, text } from '../../ui'
import { ImageSelector } from '../pickers/image-selector'
import { useReferencePicture } from '../pickers/reference-picture'
import { SeedField, SliderRow } from './options'
import { OrderForm } from './order-form'
import { placeOrder } from './place-order'
import { readSeed, SEED_RANGE } from './seed'
import { useFields } from './use-fields'
import { VideoTutorial } from './video-tutorial'

/**
 * Sends one picture to the server for a single kind of edit, which the three exported screens fix
 * together with its expected wait. They share one form: the picture comes from a link or from the
 * user's choice, and pressing the button checks picture and seed before placeOrder uploads, sends
 * and opens the result page. Scale, motion and seed can be changed only for a film; for the other
 * two kinds they stay automatic and are left out of the order.
 */
type EditParameters = PathParameters<'/creative-draw/create-upscale'>

/**
 * The wait is fixed for each kind, because this form goes straight to placeOrder, without the
 * price request that would supply one.
 */
interface EditKind {
  readonly type: AiApi.ImageEdit
  readonly waitSeconds: number
}

export const CreateUpscaleScreen = (props: EditParameters) => (
  <ImageEditDirectScreen {...props} kind={{ type: 'upscale', waitSeconds: 15 }} />
)
export const CreateColorizeScreen = (props: EditParameters) => (
  <ImageEditDirectScreen {...props} kind={{ type: 'colorize', waitSeconds: 15 }} />
)
export const CreateVideoScreen = (props: EditParameters) => (
  <ImageEditDirectScreen {...props} kind={{ type: 'image-to-video', waitSeconds: 60 }} />
)

/** 0 leaves a value to the server. */
const AUTOMATIC = { cfgScale: 0, motionBucketId: 0, seed: '' }

function ImageEditDirectScreen({ note, initImage, kind }: EditParameters & { readonly kind: EditKind }) {
  const { type, waitSeconds } = kind
  const isFilm = type === 'image-to-video'
  // The link is read on the first render only, and one that is not a web address leaves the box
  // empty. Setting another picture lets the hook release the memory of a picked one.
  const [picture, setPicture] = useReferencePicture(initImage)
  const { values, set } = useFields(AUTOMATIC)
  // Closing the options removes their fields from the page but not their values, which live in
  // useFields. A scale of 7.5 set before closing is still sent.
  const [expanded, setExpanded] = useState(false)
  // Both checks return before placeOrder, so a refused input uploads nothing. Values left at
  // automatic are omitted rather than sent as 0, while a typed seed of 0 is sent, since only null
  // counts as absent. The slider can stop at 0.5, but its handler lifts anything between 0 and 1
  // to 1, so the scale is either 0 or at least 1.
  const generate = async () => {
    const seed = readSeed(values.seed)
    if (!picture) return showErrorMessage('请先选择要处理的图片')
    if (seed === 'outOfRange') return showErrorMessage(SEED_RANGE)
    await placeOrder({
      fields: {
        ...(values.cfgScale >= 1 ? { cfg_scale: values.cfgScale } : {}),
        ...(values.motionBucketId > 0 ? { motion_bucket_id: values.motionBucketId } : {}),
        ...(seed === null ? {} : { seed }),
      },
      picture,
      // The fields given here are those above plus the address of the picture, which placeOrder
      // adds once the upload is done.
      send: fields => AiApi.creativeIslandImageDirectEdit(type, fields),
      waitSeconds,
    })
  }
  return (
    <OrderForm
      tutorial={
        note === undefined
          ? undefined
          : { note, topic: type, picture: isFilm ? <VideoTutorial /> : undefined }
      }
      expanded={expanded}
      onToggle={isFilm ? setExpanded : undefined}
      onGenerate={generate}
    >
      <ColumnBlock>
        {[
          <ImageSelector
            key="picture"
            title={text('original-image')}
            picture={picture}
            onImageSelected={setPicture}
            height="calc(min(100vw, 500px) - 60px)"
          />,
        ]}
      </ColumnBlock>
      {expanded && (
        <ColumnBlock>
          {[
            <SliderRow
              key="scale"
              title="Cfg Scale"
              help={
                'How strongly the video sticks to the original image. \nUse lower values to allow the model more freedom to make changes and higher values to correct motion distortions'
              }
              value={values.cfgScale}
              max={10}
              step={0.5}
              label={cfgScaleText}
              shown={cfgScaleText(values.cfgScale)}
              onChanged={scale => set({ cfgScale: scale > 0 && scale < 1 ? 1 : scale })}
            />,
            <SliderRow
              key="motion"
              title="Motion Bucket ID"
              help={
                'Lower values generally result in less motion in the output video, \nwhile higher values generally result in more motion'
              }
              value={values.motionBucketId}
              max={255}
              step={5}
              label={motionBucketIdText}
              shown={motionBucketIdText(values.motionBucketId)}
              onChanged={motionBucketId => set({ motionBucketId })}
            />,
            <SeedField key="seed" value={values.seed} onChanged={seed => set({ seed })} />,
          ]}
        </ColumnBlock>
      )}
    </OrderForm>
  )
}

/**
 * Serves both the thumb's label and the text behind the slider, so the two agree: 0 reads "Auto",
 * 1 reads "1.0" and 7.5 reads "7.5".
 */
const cfgScaleText = (scale: number): string => (scale === 0 ? 'Auto' : scale.toFixed(1))
const motionBucketIdText = (id: number): string => (id === 0 ? 'Auto' : String(id))
