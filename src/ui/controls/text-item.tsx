/** A text under its title. Held, it can be copied and translated. */
import { CheckCircleOutline } from 'antd-mobile-icons'
import { useState } from 'react'
import { AiApi } from '../../servers'
import { LineIcon } from '../look/line-icon'
import { showErrorMessage } from '../overlays/toast'
import { errorText } from '../texts/errors'
import { openButtonPanel, type PanelButton, useHold } from './button-panel'
import { copyText } from './clipboard'
import { COPY_ICON } from './icons'
import styles from './text-item.module.css'

const TRANSLATE_ICON =
  'M4 6h9M8.5 3.5V6M11 6c-.8 3.5-3 6-6.5 8M6 8.5c1 2 3 4 5.5 5M11.5 20.5 16 10l4.5 10.5M13 17h6'

const copyButton = (text: string): PanelButton => ({
  title: '复制',
  icon: <LineIcon path={COPY_ICON} size={14} />,
  onTap: () => void copyText(text, '已复制到剪贴板'),
})

export function TextItem({ title, text }: { readonly title: string; readonly text: string }) {
  const [translation, setTranslation] = useState('')
  const translate = async () => {
    try {
      const { result } = await AiApi.translate(text)
      if (result) setTranslation(result)
    } catch (error) {
      showErrorMessage(errorText(error))
    }
  }
  const translateButton = {
    title: '翻译',
    icon: <LineIcon path={TRANSLATE_ICON} size={14} />,
    onTap: () => void translate(),
  }
  const original = useHold(point => openButtonPanel(point, [copyButton(text), translateButton]))
  const translated = useHold(point => openButtonPanel(point, [copyButton(translation)]))
  return (
    <div className={styles.item}>
      <div className={styles.title}>{title}</div>
      <div className={styles.text} {...original}>
        {text}
      </div>
      {translation !== '' && (
        <>
          <div className={styles.mark}>
            <CheckCircleOutline />
            中文翻译 ↓
          </div>
          <div className={styles.text} {...translated}>
            {translation}
          </div>
        </>
      )}
    </div>
  )
}
