/** Pictures into which a QR code or a short text is drawn, and words that are pictures themselves. */
import { useState } from 'react'
import { AiApi, type CreativeIslandArtisticStyle } from '../../servers'
import { ColumnBlock, EnhancedTextField, type PathParameters, showErrorMessage, text } from '../../ui'
import { ArtisticStyleSelector } from '../pickers/style-selector'
import { copyOf } from './gallery-copy'
import {
  AiRewriteSwitch,
  ImageCountRow,
  NegativePromptField,
  SeedField,
  SliderRow,
  useOffer,
} from './options'
import styles from './order.module.css'
import { OrderForm } from './order-form'
import { placeOrder } from './place-order'
import { NO_PROMPT, PromptField, promptFields } from './prompt-field'
import { readSeed, SEED_RANGE } from './seed'
import { useFields } from './use-fields'

type ChosenStyle = CreativeIslandArtisticStyle | undefined

const NOTHING_ENTERED = { ...NO_PROMPT, content: '', imageCount: 1, style: undefined as ChosenStyle }

export function ArtisticQRScreen(props: PathParameters<'/creative-draw/artistic-text'>) {
  const { type, id, galleryCopyId, note } = props
  const isCode = type === 'qr'
  const { values, set, propose } = useFields({
    ...NOTHING_ENTERED,
    negativePrompt: '',
    aiRewrite: false,
    controlWeight: 1.35,
    seed: '',
  })
  const [expanded, setExpanded] = useState(false)
  const { capacity, notice } = useOffer({
    mode: type,
    id,
    galleryCopyId,
    onCopy(entry, capacity) {
      const { model, ratio, filter, ...copy } = copyOf(entry, capacity)
      propose(copy)
    },
  })
  const generate = async () => {
    const { prompt, prompt_tags } = promptFields(values)
    const seed = readSeed(values.seed)
    if (prompt === '') return showErrorMessage(text('content-is-required'))
    if (values.content.trim() === '') return showErrorMessage(`${isCode ? '链接地址' : '文本内容'}不能为空`)
    if (seed === 'outOfRange') return showErrorMessage(SEED_RANGE)
    await placeOrder({
      fields: {
        prompt,
        prompt_tags,
        negative_prompt: values.negativePrompt,
        ai_rewrite: values.aiRewrite,
        gallery_copy_id: galleryCopyId ?? null,
        text: values.content.trim(),
        type,
        seed,
        image_count: values.imageCount,
        control_weight: values.controlWeight,
        style_preset: values.style?.id ?? null,
      },
      send: AiApi.creativeIslandArtisticTextCompletionsAsyncV2,
      waitSeconds: 30,
    })
  }
  return (
    <OrderForm
      title={isCode ? '艺术二维码' : '图文融合'}
      tutorial={note === undefined ? undefined : { note, topic: type }}
      expanded={expanded}
      onToggle={setExpanded}
      onGenerate={generate}
    >
      <StyleBlock
        styles={capacity?.artisticStyles}
        selected={values.style}
        onSelected={style => set({ style })}
      />
      <ColumnBlock>
        {[
          <ContentField
            key="content"
            isCode={isCode}
            value={values.content}
            onChanged={content => set({ content })}
          />,
          <PromptField key="prompt" value={values} onChanged={set} exampleTag="artistic-text" />,
          <AiRewriteSwitch
            key="rewrite"
            value={values.aiRewrite}
            onChanged={aiRewrite => set({ aiRewrite })}
          />,
        ]}
      </ColumnBlock>
      {expanded && (
        <ColumnBlock>
          {[
            <NegativePromptField
              key="negative"
              value={values.negativePrompt}
              onChanged={negativePrompt => set({ negativePrompt })}
            />,
            <SliderRow
              key="weight"
              title="文本权重"
              help={'文本权重\n\n权重越高，图像中出现的文本痕迹越明显。'}
              value={values.controlWeight}
              max={3}
              step={0.05}
              shown={values.controlWeight.toFixed(2)}
              onChanged={controlWeight => set({ controlWeight })}
            />,
            <ImageCountRow
              key="count"
              value={values.imageCount}
              onChanged={imageCount => set({ imageCount })}
            />,
            <SeedField key="seed" value={values.seed} onChanged={seed => set({ seed })} />,
          ]}
        </ColumnBlock>
      )}
      {notice}
    </OrderForm>
  )
}

export function ArtisticWordArtScreen(props: PathParameters<'/creative-draw/artistic-wordart'>) {
  const { id, galleryCopyId, note } = props
  const { values, set, propose } = useFields({ ...NOTHING_ENTERED, font: undefined as ChosenStyle })
  const [expanded, setExpanded] = useState(false)
  const { capacity, notice } = useOffer({
    mode: 'artistic-text',
    id,
    galleryCopyId,
    onCopy(entry, capacity) {
      const { prompt } = copyOf(entry, capacity)
      if (prompt !== undefined) propose({ prompt })
    },
  })
  const generate = async () => {
    const { prompt, prompt_tags } = promptFields(values)
    if (prompt === '') return showErrorMessage(text('content-is-required'))
    if (values.content.trim() === '') return showErrorMessage('文本内容不能为空')
    await placeOrder({
      fields: {
        prompt,
        prompt_tags,
        gallery_copy_id: galleryCopyId ?? null,
        text: values.content.trim(),
        type: 'word_art',
        image_count: values.imageCount,
        style_preset: values.style?.id ?? null,
        font_name: values.font?.id ?? null,
      },
      send: AiApi.creativeIslandArtisticTextCompletionsAsyncV2,
      waitSeconds: 45,
    })
  }
  const fonts = capacity?.artisticTextFonts ?? []
  return (
    <OrderForm
      tutorial={note === undefined ? undefined : { note, topic: 'artistic-text' }}
      expanded={expanded}
      onToggle={setExpanded}
      onGenerate={generate}
    >
      <StyleBlock
        styles={capacity?.artisticTextStyles}
        selected={values.style}
        onSelected={style => set({ style })}
      />
      <ColumnBlock>
        {[
          <ContentField key="content" value={values.content} onChanged={content => set({ content })} />,
          <PromptField key="prompt" value={values} onChanged={set} exampleTag="artistic-wordart" />,
        ]}
      </ColumnBlock>
      {expanded && (
        <ColumnBlock>
          {[
            fonts.length > 0 && (
              <ArtisticStyleSelector
                key="font"
                title="文字字体"
                styles={fonts}
                selected={values.font}
                onSelected={font => set({ font })}
              />
            ),
            <ImageCountRow
              key="count"
              value={values.imageCount}
              onChanged={imageCount => set({ imageCount })}
            />,
          ].filter(Boolean)}
        </ColumnBlock>
      )}
      {notice}
    </OrderForm>
  )
}

/** Not there before its styles are known, or when there are none. */
function StyleBlock(props: {
  readonly styles: readonly CreativeIslandArtisticStyle[] | undefined
  readonly selected: ChosenStyle
  readonly onSelected: (style: CreativeIslandArtisticStyle) => void
}) {
  const { styles = [], selected, onSelected } = props
  if (styles.length === 0) return null
  return (
    <ColumnBlock>
      {[<ArtisticStyleSelector key="style" styles={styles} selected={selected} onSelected={onSelected} />]}
    </ColumnBlock>
  )
}

/** What is drawn into the picture. */
function ContentField(props: {
  readonly isCode?: boolean
  readonly value: string
  readonly onChanged: (content: string) => void
}) {
  const { isCode = false } = props
  return (
    <div className={styles.field}>
      <EnhancedTextField
        labelText={isCode ? '链接地址' : '文字内容'}
        labelPosition="top"
        hintText={isCode ? '要生成的二维码链接地址。' : '要在画面中绘制的文字。'}
        maxLength={isCode ? 250 : 20}
        minLines={1}
        maxLines={3}
        value={props.value}
        onChanged={props.onChanged}
      />
    </div>
  )
}
