/** AI models, to be seen and chosen. */
import { CheckOutline, LockFill } from 'antd-mobile-icons'
import { useState } from 'react'
import { imageURL } from '../../base'
import { Ability, type HomeModelV2, type Model, type ModelPrice, modelPrice } from '../../servers'
import { LineIcon } from '../look/line-icon'
import { showErrorMessage } from '../overlays/toast'
import { text } from '../texts'
import { RandomAvatar, RemoteAvatar } from './avatars'
import { GroupListWidget } from './group-list'
import styles from './model-cards.module.css'

export interface IconAndColor {
  /** The path of a line icon. */
  readonly icon: string
  readonly color: string
}

/** The first offered model takes the first of them, and so on. */
export const iconAndColors: readonly IconAndColor[] = [
  { icon: 'M13 3 5 14h6l-1 7 8-11h-6z', color: '#4CAF50' },
  {
    icon: 'M10 4.5 11.8 9.2 16.5 11 11.8 12.8 10 17.5 8.2 12.8 3.5 11 8.2 9.2zM18 3v4M16 5h4M18 16v4M16 18h4',
    color: '#7849DF',
  },
  {
    icon: 'M9.5 5a2 2 0 1 1 4 0v1.5H18V11h1a2 2 0 1 1 0 4h-1v5h-4.5v-1a2 2 0 1 0-4 0v1H5v-5h1a2 2 0 1 0 0-4H5V6.5h4.5z',
    color: '#FF7A0D',
  },
]

/** One model in the row of those offered on the chat's home page. */
export function ModelIndicator(props: {
  readonly model: HomeModelV2
  readonly iconAndColor: IconAndColor
  readonly selected: boolean
  /** How many share the row. */
  readonly itemCount: number
}) {
  const isSmall = props.itemCount >= 3
  return (
    <span
      className={styles.indicator}
      data-small={isSmall || undefined}
      data-selected={props.selected || undefined}
    >
      <LineIcon path={props.iconAndColor.icon} size={isSmall ? 16 : 20} />
      <span className={styles.indicatorName}>{props.model.name}</span>
    </span>
  )
}

/** The chat models by category, with their prices. */
export function ModelItem(props: {
  readonly models: readonly Model[]
  readonly onSelected: (model: Model) => void
  readonly currentModelId?: string
}) {
  if (props.models.length === 0) return <Nothing reason="请先登录!" />
  return (
    <GroupListWidget
      items={props.models}
      groupBy={model => model.category}
      showTitle
      itemBuilder={model => (
        <ModelRow
          model={model}
          isCurrent={model.id === props.currentModelId}
          onSelected={() => props.onSelected(model)}
        />
      )}
    />
  )
}

const Nothing = ({ reason }: { readonly reason: string }) => (
  <div className={styles.nothing}>
    没有可用模型
    <br />
    {reason}
  </div>
)

function ModelRow(props: {
  readonly model: Model
  readonly isCurrent: boolean
  readonly onSelected: () => void
}) {
  const { model, isCurrent } = props
  const price = modelPrice(model)
  const priceText = priceLine(price)
  return (
    <button
      type="button"
      className={styles.row}
      aria-current={isCurrent || undefined}
      data-locked={model.userNoPermission || undefined}
      onClick={() =>
        model.userNoPermission ? showErrorMessage(text('model-need-sign-in')) : props.onSelected()
      }
    >
      <span className={styles.badge}>
        {model.shortName}
        {model.userNoPermission && (
          <span className={styles.lock}>
            <LockFill />
          </span>
        )}
      </span>
      <span className={styles.about}>
        <span className={styles.name}>{model.name}</span>
        {model.description && <span className={styles.description}>{model.description}</span>}
        <span className={styles.price}>
          {priceText && <span>{priceText}</span>}
          {featuresOf(model, price).map(feature => (
            <span key={feature} className={styles.feature}>
              #{feature}
            </span>
          ))}
        </span>
      </span>
    </button>
  )
}

function priceLine({ input, output, request }: ModelPrice): string {
  const parts: string[] = []
  if (input > 0 || output > 0) parts.push(`${text('input')} ${input} 积分, ${text('output')} ${output} 积分`)
  if (request > 0) parts.push(`${text('per-request')} ${request} 积分`)
  return parts.join(', ')
}

function featuresOf(model: Model, { input, output, request }: ModelPrice): string[] {
  const features: readonly (readonly [boolean, string])[] = [
    [input === 0 && output === 0 && request === 0, text('free')],
    [model.supportVision, text('vision-tag')],
    [model.supportReasoning, text('reasoning')],
    [model.supportSearch, text('search')],
    [model.isNew, text('new-tag')],
  ]
  return features.filter(([has]) => has).map(([, name]) => name)
}

const HOME_TABS = [
  { title: '模型', type: 'model' },
  { title: '内置数字人', type: 'room_gallery' },
  { title: '我的数字人', type: 'rooms' },
] as const

/** What the chat's home page may offer: models, ready characters and the user's own. */
export function HomeModelItem(props: {
  readonly models: readonly HomeModelV2[]
  readonly onSelected: (model: HomeModelV2) => void
  readonly currentModelId?: string
}) {
  const [tab, setTab] = useState<(typeof HOME_TABS)[number]['type']>('model')
  if (props.models.length === 0) return <Nothing reason="请先登录或者配置 OpenAI 的 Keys" />
  return (
    <div className={styles.home}>
      <div className={styles.tabs} role="tablist">
        {HOME_TABS.map(({ title, type }) => (
          <button
            key={type}
            type="button"
            role="tab"
            aria-selected={type === tab}
            onClick={() => setTab(type)}
          >
            {title}
          </button>
        ))}
      </div>
      {props.models
        .filter(({ type }) => type === tab)
        .map(model => (
          <button
            key={model.id}
            type="button"
            className={styles.homeRow}
            aria-current={model.id === props.currentModelId || undefined}
            onClick={() => props.onSelected(model)}
          >
            <ModelAvatar model={model} />
            <span className={styles.homeName}>{model.name}</span>
            <CheckOutline className={styles.check} />
          </button>
        ))}
    </div>
  )
}

export function ModelAvatar(props: {
  readonly model: { readonly avatarUrl: string | null }
  readonly size?: number
}) {
  const { size = 40 } = props
  const { avatarUrl } = props.model
  return avatarUrl?.startsWith('http') ? (
    <RemoteAvatar url={imageURL(avatarUrl, 'avatar')} size={size} />
  ) : (
    <RandomAvatar id={0} size={size} usage={Ability.isUserLogon() ? 'room' : 'legacy'} />
  )
}
