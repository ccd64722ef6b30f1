/** One of the promotions that the AI server has for the chat. Once it is closed, none comes for some days. */
import { RightOutline } from 'antd-mobile-icons'
import { useEffect, useState } from 'react'
import { DAY, logger, stringToColor } from '../../base'
import { Cache } from '../../local'
import { device } from '../../platform'
import { AiApi, type PromotionEvent } from '../../servers'
import { linkFromServer, NotifyMessageWidget, navigator, openExternal } from '../../ui'
import styles from './home-page.module.css'

const PLACE = 'chat_page'
const IS_SHOWN = 'show_home_free_model_message'
const WHITE = 'FFFFFFFF'

export function PromotionBanner() {
  const [promotion, setPromotion] = useState<PromotionEvent>()
  useEffect(() => {
    choosePromotion().then(setPromotion, error => logger.warn('The promotions could not be read', error))
  }, [])
  if (!promotion) return null
  const { clickButtonType: type, clickValue: target, backgroundImage } = promotion
  const color = stringToColor(promotion.textColor ?? WHITE)
  const close = () => {
    setPromotion(undefined)
    void Cache.setBool(IS_SHOWN, false, (promotion.maxCloseDurationInDays ?? 7) * DAY)
  }
  return (
    <NotifyMessageWidget
      backgroundImage={backgroundImage ?? undefined}
      closable={promotion.closeable}
      onClose={close}
      title={promotion.title && <b style={{ color }}>{promotion.title}</b>}
      body={
        <div className={styles.promotion} style={{ color }}>
          <span>{promotion.content}</span>
          {type !== 'none' && target && (
            <button
              type="button"
              style={{ color: stringToColor(promotion.clickButtonColor ?? WHITE) }}
              onClick={() =>
                void (type === 'url' ? openExternal(target) : navigator.push(linkFromServer(target)))
              }
            >
              详情
              <RightOutline />
            </button>
          )}
        </div>
      }
    />
  )
}

async function choosePromotion(): Promise<PromotionEvent | undefined> {
  if (!(await Cache.boolGet(IS_SHOWN))) return undefined
  const events = (await AiApi.notificationPromotionEvents()).get(PLACE) ?? []
  return events.length > 0 ? events[device().random.below(events.length)] : undefined
}
