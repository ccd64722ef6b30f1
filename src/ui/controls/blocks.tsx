/** The building blocks of the AI half's screens. None of them keeps anything. */
import { DotLoading } from 'antd-mobile'
import { ExclamationTriangleOutline, InformationCircleOutline } from 'antd-mobile-icons'
import type { ReactNode } from 'react'
import { Page } from '../pages/page'
import styles from './blocks.module.css'
import { Divider } from './group-list'

/** A card that stacks rows, with thin lines between them. */
export function ColumnBlock(props: {
  readonly children: readonly ReactNode[]
  readonly childSpacing?: number
  readonly backgroundColor?: string
  readonly insets?: string
  readonly outerInsets?: string
  readonly borderRadius?: number
  readonly showDivider?: boolean
}) {
  const { children, childSpacing = 0, showDivider = true } = props
  if (children.length === 0) return null
  return (
    <div
      className={styles.column}
      style={{
        background: props.backgroundColor,
        padding: props.insets ?? '5px 15px',
        margin: props.outerInsets ?? '0 5px 10px',
        borderRadius: props.borderRadius,
      }}
    >
      {children.map((child, index) => (
        <div key={index}>
          {child}
          <div style={{ padding: `${childSpacing}px 0` }}>
            {showDivider && index < children.length - 1 && <Divider />}
          </div>
        </div>
      ))}
    </div>
  )
}

export function LoadingIndicator({ message = '加载中，请稍后...' }: { readonly message?: string }) {
  return (
    <div className={styles.loading} role="status">
      <span className={styles.dots}>
        <DotLoading color="currentColor" />
      </span>
      {message}
    </div>
  )
}

export type MessageBoxType = 'warning' | 'info'

export function MessageBox(props: { readonly message: string; readonly type: MessageBoxType }) {
  return (
    <div className={styles.notice} data-type={props.type}>
      {props.type === 'warning' ? <ExclamationTriangleOutline /> : <InformationCircleOutline />}
      <span>{props.message}</span>
    </div>
  )
}

/** Waits for a page that lays its controls over a picture. */
export function GlassEffect({ children }: { readonly children: ReactNode }) {
  return <div className={styles.glass}>{children}</div>
}

interface SliverProps {
  readonly title?: ReactNode
  readonly actions?: ReactNode
}

/** A page whose title bar shrinks as its body scrolls. */
export function SliverComponent(props: SliverProps & { readonly children: ReactNode }) {
  return (
    <Page title={props.title} actions={props.actions} collapsing>
      {props.children}
    </Page>
  )
}

/** The same without a way back: the start page of the AI half. */
export function SliverSingleComponent(props: SliverProps & { readonly children: ReactNode }) {
  return (
    <Page title={props.title} actions={props.actions} leading={null} collapsing>
      {props.children}
    </Page>
  )
}
