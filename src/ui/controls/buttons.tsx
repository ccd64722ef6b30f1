/** The buttons of the AI half and of all dialogs. */
import { DownOutline, MoreOutline, UpOutline } from 'antd-mobile-icons'
import { type CSSProperties, type ReactNode, useRef } from 'react'
import { showPopup } from '../overlays/popup'
import styles from './buttons.module.css'

interface EnhancedButtonProps {
  readonly title: string
  readonly onPressed?: () => void
  readonly backgroundColor?: string
  readonly textColor?: string
  readonly height?: number
  /** Without it the button fills the width it is given. */
  readonly width?: number
  readonly fontSize?: number
  readonly icon?: ReactNode
  readonly disabled?: boolean
}

export function EnhancedButton(props: EnhancedButtonProps) {
  const style: CSSProperties = {
    height: props.height ?? 42,
    width: props.width ?? '100%',
    fontSize: props.fontSize ?? 17,
    color: props.textColor,
    background: props.backgroundColor,
  }
  return (
    <button
      type="button"
      className={styles.enhanced}
      style={style}
      disabled={props.disabled}
      data-inert={props.onPressed === undefined || undefined}
      onClick={props.onPressed}
    >
      {props.icon}
      {props.title}
    </button>
  )
}

export interface ButtonSize {
  readonly width?: number
  readonly height: number
  readonly fontSize: number
}

/** Full width; the size of nearly every button in dialogs and sheets. */
const FULL_BUTTON: ButtonSize = { height: 42, fontSize: 16 }

export function Button(
  props: Omit<EnhancedButtonProps, 'width' | 'height' | 'fontSize'> & { readonly size?: ButtonSize },
) {
  const { size = FULL_BUTTON, ...rest } = props
  return <EnhancedButton {...rest} {...size} />
}

export function WeakTextButton(props: {
  readonly title: string
  readonly icon?: ReactNode
  readonly onPressed?: () => void
}) {
  return (
    <button type="button" className={styles.weak} onClick={props.onPressed}>
      {props.icon}
      {props.title}
    </button>
  )
}

/** Opens and closes the advanced options of a form; the form keeps whether they are open. */
export function AdvancedButton(props: {
  readonly expanded: boolean
  readonly onToggle: (expanded: boolean) => void
}) {
  return (
    <div className={styles.advanced}>
      <EnhancedButton
        title={props.expanded ? '收起选项' : '更多选项'}
        icon={props.expanded ? <UpOutline /> : <DownOutline />}
        backgroundColor="transparent"
        textColor="var(--text-secondary)"
        width={120}
        fontSize={12}
        onPressed={() => props.onToggle(!props.expanded)}
      />
    </div>
  )
}

/** A floating panel of actions: up to four in one row, else rows of three. */
export function AttachedButtonPanel({ buttons }: { readonly buttons: readonly ReactNode[] }) {
  const columns = buttons.length <= 4 ? buttons.length : 3
  return (
    <div className={styles.panel} style={{ gridTemplateColumns: `repeat(${columns}, auto)` }}>
      {buttons.map((button, index) => (
        <div key={index}>{button}</div>
      ))}
    </div>
  )
}

export interface EnhancedPopupMenuItem {
  readonly title: string
  readonly icon?: ReactNode
  readonly iconColor?: string
  readonly onTap: () => void
}

/** The "more" button; its menu opens under it. */
export function EnhancedPopupMenu(props: {
  readonly items: readonly EnhancedPopupMenuItem[]
  readonly iconColor?: string
  /** Takes the place of the three dots. */
  readonly icon?: ReactNode
}) {
  const button = useRef<HTMLButtonElement>(null)
  const open = () => {
    void showPopup(button.current!, close => <Menu items={props.items} close={close} />, { align: 'end' })
  }
  return (
    <button
      ref={button}
      type="button"
      className={styles.more}
      style={{ color: props.iconColor }}
      aria-label="更多"
      onClick={open}
    >
      {props.icon ?? <MoreOutline />}
    </button>
  )
}

function Menu(props: { readonly items: readonly EnhancedPopupMenuItem[]; readonly close: () => void }) {
  return (
    <div className={styles.menu} role="menu">
      {props.items.map(item => (
        <button
          key={item.title}
          type="button"
          role="menuitem"
          className={styles.menuItem}
          onClick={() => {
            props.close()
            item.onTap()
          }}
        >
          {item.icon !== undefined && <span style={{ color: item.iconColor }}>{item.icon}</span>}
          {item.title}
        </button>
      ))}
    </div>
  )
}
