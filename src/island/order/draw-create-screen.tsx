/** Orders pictures: from a description alone, or from another picture. */
import { useState } from 'react'
import {
  AiApi,
  type CreativeIslandCapacity,
  type CreativeIslandImageFilter,
  type CreativeIslandVendorModel,
} from '../../servers'
import {
  ColumnBlock,
  EnhancedInput,
  EnhancedInputSimple,
  openListSelectDialog,
  type PathParameters,
  showErrorMessage,
  text,
} from '../../ui'
import { ImageSelector } from '../pickers/image-selector'
import { ImageSize } from '../pickers/image-size'
import { useReferencePicture } from '../pickers/reference-picture'
import { ImageStyleSelector } from '../pickers/style-selector'
import { copyOf } from './gallery-copy'
import {
  AiRewriteSwitch,
  HelpIcon,
  ImageCountRow,
  NegativePromptField,
  SeedField,
  SliderRow,
  useOffer,
} from './options'
import { OrderForm } from './order-form'
import { type OrderFields, placePricedOrder } from './place-order'
import { NO_PROMPT, type Prompt, PromptField, promptFields } from './prompt-field'
import { readSeed, SEED_RANGE } from './seed'
import { useFields } from './use-fields'
import { chooseModel } from './vendor-models'

interface DrawingInput extends Prompt {
  readonly negativePrompt: string
  /** A copied one shows its field, whether or not the way of drawing offers it. */
  readonly hasNegativePrompt: boolean
  readonly aiRewrite: boolean
  readonly imageCount: number
  readonly model: CreativeIslandVendorModel | undefined
  readonly upscaleBy: string | undefined
  readonly ratio: string
  readonly filter: CreativeIslandImageFilter | undefined
  readonly imageStrength: number
  readonly seed: string
}

const NOTHING_ENTERED: DrawingInput = {
  ...NO_PROMPT,
  negativePrompt: '',
  hasNegativePrompt: false,
  aiRewrite: false,
  imageCount: 1,
  model: undefined,
  upscaleBy: undefined,
  ratio: '1:1',
  filter: undefined,
  imageStrength: 0.65,
  seed: '',
}

type Change = (change: Partial<DrawingInput>) => void

export function DrawCreateScreen(props: PathParameters<'/creative-draw/create'>) {
  const { mode, id, galleryCopyId, note } = props
  const startsFromPicture = mode === 'image-to-image'
  const { values, set, propose } = useFields(NOTHING_ENTERED)
  const [picture, setPicture] = useReferencePicture(props.initImage)
  const [expanded, setExpanded] = useState(false)
  const { capacity, notice } = useOffer({
    mode,
    id,
    galleryCopyId,
    onCopy(entry, capacity) {
      const copy = copyOf(entry, capacity)
      propose({ ...copy, hasNegativePrompt: copy.negativePrompt !== undefined })
    },
  })

  const generate = async () => {
    const fields = promptFields(values)
    const seed = readSeed(values.seed)
    if (mode === 'text-to-image' && fields.prompt === '') return showErrorMessage(text('content-is-required'))
    if (startsFromPicture && !picture) return showErrorMessage(text('select-reference-image'))
    if (seed === 'outOfRange') return showErrorMessage(SEED_RANGE)
    await placePricedOrder({
      fields: drawingFields(values, seed, galleryCopyId),
      picture,
      send: AiApi.creativeIslandCompletionsAsyncV2,
    })
  }
  const prompt = <PromptField key="prompt" value={values} onChanged={set} exampleTag="image-generation" />
  return (
    <OrderForm
      title={text(startsFromPicture ? 'image-to-image' : 'text-to-image')}
      tutorial={note === undefined ? undefined : { note, topic: mode }}
      expanded={expanded}
      onToggle={setExpanded}
      onGenerate={generate}
    >
      <ColumnBlock>
        {present(
          startsFromPicture && (
            <ImageSelector
              key="picture"
              title={text('reference-image')}
              titleHelp={<HelpIcon help={text('reference-image-note')} />}
              picture={picture}
              onImageSelected={setPicture}
              height="calc(min(100vw, 500px) - 60px)"
            />
          ),
          capacity?.showStyle && capacity.filters.length > 0 && (
            <ImageStyleSelector
              key="style"
              styles={capacity.filters}
              selected={values.filter}
              onSelected={filter => set({ filter })}
            />
          ),
        )}
      </ColumnBlock>
      <ColumnBlock>
        {present(
          mode === 'text-to-image' && prompt,
          capacity?.showAiRewrite && !startsFromPicture && (
            <AiRewriteSwitch
              key="rewrite"
              value={values.aiRewrite}
              onChanged={aiRewrite => set({ aiRewrite })}
            />
          ),
        )}
      </ColumnBlock>
      {expanded && (
        <>
          <ColumnBlock>
            {present(
              startsFromPicture && capacity?.showPromptForImage2image && prompt,
              (capacity?.showNegativeText || values.hasNegativePrompt) && (
                <NegativePromptField
                  key="negative"
                  value={values.negativePrompt}
                  onChanged={negativePrompt => set({ negativePrompt })}
                />
              ),
              ...(startsFromPicture
                ? [capacity?.showImageStrength && <StrengthRow key="strength" values={values} set={set} />]
                : pictureRows(capacity, values, set)),
            )}
          </ColumnBlock>
          <ColumnBlock>{modelRows(capacity, values, set)}</ColumnBlock>
        </>
      )}
      {notice}
    </OrderForm>
  )
}

const present = (...rows: readonly React.ReactNode[]): React.ReactNode[] => rows.filter(Boolean)

function StrengthRow({ values, set }: { readonly values: DrawingInput; readonly set: Change }) {
  return (
    <SliderRow
      title={text('imagination')}
      help={'想象力\n\n提高想象力，得到更有创造力的内容。降低想象力，效果与参考图更相似。'}
      value={values.imageStrength}
      max={1}
      step={0.05}
      label={strengthText}
      shown={(values.imageStrength * 100).toFixed(0)}
      onChanged={imageStrength => set({ imageStrength })}
    />
  )
}

function strengthText(strength: number): string {
  if (strength === 0) return '自动'
  if (strength < 0.4) return '更接近参考图'
  if (strength <= 0.67) return '适中'
  return strength < 0.9 ? '更有创造力' : '尽情发挥创造力'
}

function pictureRows(capacity: CreativeIslandCapacity | undefined, values: DrawingInput, set: Change) {
  if (!capacity) return []
  const { allowRatios } = capacity
  const chooseRatio = () =>
    openListSelectDialog(
      allowRatios.map(ratio => ({ title: <ImageSize ratio={ratio} />, value: ratio })),
      ({ value }) => {
        set({ ratio: value })
        return true
      },
      {
        heightFactor: 0.3,
        horizontal: true,
        horizontalCount: Math.min(allowRatios.length, 4),
        value: values.ratio,
      },
    )
  return [
    capacity.showImageCount && (
      <ImageCountRow key="count" value={values.imageCount} onChanged={imageCount => set({ imageCount })} />
    ),
    allowRatios.length > 0 && (
      <EnhancedInput
        key="ratio"
        title={text('image-size')}
        value={<ImageSize ratio={values.ratio} />}
        onTap={chooseRatio}
      />
    ),
  ]
}

function modelRows(capacity: CreativeIslandCapacity | undefined, values: DrawingInput, set: Change) {
  if (!capacity) return []
  const { vendorModels, allowUpscaleBy } = capacity
  const { model, upscaleBy } = values
  const chooseUpscale = () =>
    openListSelectDialog(
      [{ title: '自动', value: '' }, ...allowUpscaleBy.map(factor => ({ title: factor, value: factor }))],
      ({ value }) => {
        set({ upscaleBy: value || undefined })
        return true
      },
      { heightFactor: 0.5, value: upscaleBy ?? '' },
    )
  return present(
    vendorModels.length > 0 && (
      <EnhancedInputSimple
        key="model"
        title={text('model')}
        value={model?.name ?? '自动'}
        onTap={() =>
          chooseModel({
            models: vendorModels,
            chosen: model,
            automatic: '自动',
            onChosen: model => set({ model }),
          })
        }
      />
    ),
    capacity.showUpscaleBy && allowUpscaleBy.length > 0 && model?.upscale && (
      <EnhancedInputSimple key="upscale" title="Upscale" value={upscaleBy ?? '自动'} onTap={chooseUpscale} />
    ),
    capacity.showSeed && <SeedField key="seed" value={values.seed} onChanged={seed => set({ seed })} />,
  )
}

/** Options that are folded away, or no longer offered with another model, are sent all the same. */
function drawingFields(
  values: DrawingInput,
  seed: number | null,
  galleryCopyId: number | undefined,
): OrderFields {
  const { prompt, prompt_tags } = promptFields(values)
  return {
    prompt,
    negative_prompt: values.negativePrompt,
    prompt_tags,
    filter_id: values.filter?.id ?? null,
    image_ratio: values.ratio,
    image_count: values.imageCount,
    ai_rewrite: values.aiRewrite,
    gallery_copy_id: galleryCopyId ?? null,
    upscale_by: values.upscaleBy ?? null,
    model: values.model?.id ?? null,
    image_strength: values.imageStrength,
    seed,
  }
}
