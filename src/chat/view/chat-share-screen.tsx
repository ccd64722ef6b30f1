/** Makes a picture of some messages, to be shared or saved. */
import { useState } from 'react'
import { LineIcon, SharePage, WHOLE_IN_PICTURES } from '../../ui'
import { Markdown } from '../../ui/markdown'
import type { ChatShareMessage } from '../types'
import { FileUploadPreview } from './file-upload-preview'
import { BUBBLES_ICON, LIST_ICON } from './icons'
import styles from './message.module.css'

const WIDEST = 1000
/** Small letters stay sharp when the picture is looked at closely. */
const PIXEL_RATIO = 6

export function ChatShareScreen({ messages }: { readonly messages: readonly ChatShareMessage[] }) {
  const [isChat, setChat] = useState(true)
  return (
    <SharePage
      maxWidth={WIDEST}
      pixelRatio={PIXEL_RATIO}
      menu={[
        {
          title: isChat ? '使用列表风格' : '使用聊天风格',
          icon: <LineIcon path={isChat ? LIST_ICON : BUBBLES_ICON} size={18} />,
          onTap: () => setChat(!isChat),
        },
      ]}
    >
      <div className={styles.shared}>
        {messages.map(({ content, isReceiver, images = [] }, index) => (
          <div
            key={index}
            {...WHOLE_IN_PICTURES}
            className={styles.message}
            data-own={!isReceiver || undefined}
            data-list={!isChat || undefined}
          >
            {images.length > 0 && <FileUploadPreview images={images} />}
            {content !== '' && (
              <div className={styles.bubble}>
                <Markdown data={content} atOnce />
              </div>
            )}
          </div>
        ))}
      </div>
    </SharePage>
  )
}
