/** The box of the home page: a question, the model that is to answer it, and pictures for one that can see. */
import { Segmented } from 'antd-mobile'
import { useState } from 'react'
import { Ability, type HomeModelV2, LanguageText, refreshCapabilities } from '../../servers'
import {
  ColumnBlock,
  EnhancedTextField,
  LineIcon,
  leaveTextField,
  ModelIndicator,
  showError,
  text as textOf,
  useLoaded,
} from '../../ui'
import { ModelResolver } from '../engine'
import { openVoiceRecord } from '../view'
import { MICROPHONE_ICON, SEND_ICON } from '../view/icons'
import { LONGEST_QUESTION, mayAsk, sendOnEnter } from '../view/question-rules'
import { homeModels, iconOf } from './home-models'
import styles from './home-page.module.css'
import { type PickedPictures, PictureButton, PictureStrip, usePickedPictures } from './picked-pictures'

export interface ComposedQuestion {
  readonly text: string
  readonly model: HomeModelV2
  readonly pictures: PickedPictures['pictures']
}

export function QuestionComposer(props: { readonly onSubmit: (question: ComposedQuestion) => void }) {
  const [models] = useState(homeModels)
  const [model, setModel] = useState(models[0]!)
  const [text, setText] = useState('')
  const [isFocused, setFocused] = useState(false)
  const picked = usePickedPictures()
  const { color } = iconOf(models.indexOf(model))
  // What the server offers, such as the microphone, may have changed since the start, or not been known then.
  useLoaded(refreshCapabilities)
  const submit = () => {
    if (text.trim() === '') return
    // The question stays here while its user signs in.
    if (!mayAsk()) {
      showError(new LanguageText('sign-in-required', 'sign-in'))
      return
    }
    leaveTextField()
    props.onSubmit({ text: text.trim(), model, pictures: model.supportVision ? picked.pictures : [] })
    setText('')
    picked.set([])
  }
  const speak = () =>
    openVoiceRecord({
      audioToText: ModelResolver.audioToText,
      onComplete: spoken => setText(typed => typed + spoken),
    })
  return (
    <>
      <Segmented
        block
        className={styles.models}
        style={{
          '--segmented-item-selected-background': color,
          height: Ability.showHomeModelDescription() ? 60 : 45,
        }}
        value={model.id}
        onChange={id => setModel(models.find(candidate => candidate.id === id)!)}
        options={models.map((candidate, index) => ({
          value: candidate.id,
          label: (
            <ModelIndicator
              model={candidate}
              iconAndColor={iconOf(index)}
              selected={candidate === model}
              itemCount={models.length}
            />
          ),
        }))}
      />
      <ColumnBlock outerInsets="0" insets="12px 15px 4px" borderRadius={12}>
        {[
          <div key="question" className={styles.question} onKeyDown={sendOnEnter(submit)}>
            <span className={styles.dot} style={{ background: color }} />
            <EnhancedTextField
              value={text}
              onChanged={setText}
              maxLength={LONGEST_QUESTION}
              minLines={6}
              maxLines={isFocused ? 15 : 6}
              hintText={textOf('ask-me-any-question')}
              fontSize={15}
              onFocusChange={setFocused}
            />
            {/* The field keeps the focus: without it, it would shrink, and the button move away from the finger. */}
            <div className={styles.tools} onPointerDown={event => event.preventDefault()}>
              {Ability.supportVoiceChat() && (
                <button type="button" aria-label="语音输入" onClick={speak}>
                  <LineIcon path={MICROPHONE_ICON} size={24} />
                </button>
              )}
              {model.supportVision && <PictureButton {...picked} />}
              <button
                type="button"
                aria-label={textOf('send')}
                className={styles.send}
                data-ready={text.trim() !== '' || undefined}
                onClick={submit}
              >
                <LineIcon path={SEND_ICON} size={26} lineWidth={2.4} />
              </button>
            </div>
            {model.supportVision && <PictureStrip {...picked} />}
          </div>,
        ]}
      </ColumnBlock>
    </>
  )
}
