/** The board as the share button takes its picture, or one quiet line where there is none. */
import { Component, type ReactNode, useMemo } from 'react'
import { logger } from '../../base'
import type { BaseNoteWidgetState } from './base-note-widget-state'
import styles from './board-area.module.css'
import type { ChartViewState, SwitchKey } from './definition'
import { Watermark } from './share'

export function BoardArea<C, S extends SwitchKey, X extends object>(props: {
  readonly view: BaseNoteWidgetState<C, S, X>
  readonly state: ChartViewState<C, S, X>
  /** False while the share button takes the picture of another page. */
  readonly hasPicture?: boolean
  /** Laid out for its picture, but not seen. */
  readonly isHidden?: boolean
}) {
  const { view, hasPicture = true } = props
  return (
    <div className={styles.frame} data-hidden={props.isHidden || undefined}>
      <div ref={hasPicture ? view.captureKey : undefined} className={styles.area}>
        <BoardView view={view} state={props.state} />
        {view.definition.hasWatermark && <Watermark />}
      </div>
    </div>
  )
}

/** Draws the board anew only when something has changed that it shows. */
export function BoardView<C, S extends SwitchKey, X extends object>(props: {
  readonly view: BaseNoteWidgetState<C, S, X>
  readonly state: ChartViewState<C, S, X>
}) {
  const { view } = props
  const { chart, switches, choices, layoutIndex } = props.state
  const { Board } = view.definition
  return useMemo(() => {
    if (chart === undefined) return <NoChart />
    return (
      <BoardBoundary>
        <Board view={view} chart={chart} switches={switches} choices={choices} layoutIndex={layoutIndex} />
      </BoardBoundary>
    )
  }, [view, Board, chart, switches, choices, layoutIndex])
}

export const NoChart = () => <p className={styles.line}>无法排盘：时间或人物信息不完整</p>

/** A board that fails leaves the note and its editors usable. */
class BoardBoundary extends Component<{ readonly children: ReactNode }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch(error: unknown): void {
    logger.error('The board could not be drawn', error)
  }

  override componentDidUpdate(before: { readonly children: ReactNode }): void {
    // What has changed since may be drawn.
    if (this.state.failed && before.children !== this.props.children) this.setState({ failed: false })
  }

  override render(): ReactNode {
    return this.state.failed ? <NoChart /> : this.props.children
  }
}
