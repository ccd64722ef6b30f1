/**
 * A row that is swiped to the left to delete it: the bin has to be touched twice. The ready-made swipe cell takes longer
 * to make than all the rest of a row, and a quick finger passes a hundred rows a second.
 */
import { SpinLoading } from 'antd-mobile'
import { DeleteOutline } from 'antd-mobile-icons'
import { type MouseEvent, type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { motionTime } from '../../ui'
import styles from './delete-cell.module.css'

/** What the bin takes from the row. */
const ROOM = 140
/** A drag decides after this many pixels whether it is a swipe. */
const DECISION = 8
const MOVE = 200
const COLLAPSE = { easing: 'ease-out', fill: 'forwards' } as const

interface Drag {
  readonly x: number
  readonly y: number
  /** Where the row was. */
  readonly from: number
  isSwiping: boolean
  offset: number
  /** In pixels a millisecond. */
  speed: number
  time: number
}

export function DeleteCell(props: {
  /** Deletes what the row stands for and tells whether it is gone; a row that is not gone moves back. */
  readonly onDelete: () => Promise<boolean>
  readonly children: ReactNode
}) {
  const cell = useRef<HTMLDivElement>(null)
  const track = useRef<HTMLDivElement>(null)
  const room = useRef<HTMLDivElement>(null)
  const drag = useRef<Drag>(undefined)
  const [stage, setStage] = useState<'closed' | 'open' | 'asked' | 'deleting'>('closed')

  const place = (offset: number, duration: number) => {
    track.current!.style.transition = `transform ${duration}ms ease-out`
    track.current!.style.transform = offset === 0 ? '' : `translateX(${offset}px)`
  }
  const close = () => {
    place(0, MOVE)
    setStage('closed')
  }

  const onPointerDown = ({ clientX: x, clientY: y, timeStamp: time, isPrimary }: PointerEvent) => {
    const from = stage === 'closed' ? 0 : -ROOM
    drag.current =
      isPrimary && stage !== 'deleting'
        ? { x, y, from, isSwiping: false, offset: from, speed: 0, time }
        : undefined
  }
  const onPointerMove = ({ clientX, clientY, timeStamp, pointerId }: PointerEvent) => {
    const now = drag.current
    if (!now) return
    const moved = clientX - now.x
    if (!now.isSwiping) {
      const aside = Math.abs(clientY - now.y)
      if (Math.max(Math.abs(moved), aside) < DECISION) return
      if (aside > Math.abs(moved) || now.from + moved > 0) {
        drag.current = undefined
        return
      }
      now.isSwiping = true
      // The row gets what follows, and no button in it is pressed.
      cell.current!.setPointerCapture(pointerId)
      cell.current!.addEventListener('touchmove', keep, { passive: false })
      if (stage === 'closed') setStage('open')
    }
    const offset = Math.max(-ROOM, Math.min(0, now.from + moved))
    now.speed = (offset - now.offset) / Math.max(1, timeStamp - now.time)
    Object.assign(now, { offset, time: timeStamp })
    place(offset, 0)
  }
  const onPointerEnd = () => {
    const ended = drag.current
    drag.current = undefined
    if (!ended?.isSwiping) return
    cell.current!.removeEventListener('touchmove', keep)
    if (ended.offset + ended.speed * MOVE < -ROOM / 2) place(-ROOM, MOVE)
    else close()
  }

  // A touch anywhere else puts the row back.
  useEffect(() => {
    if (stage !== 'open' && stage !== 'asked') return
    const onTouch = ({ target }: Event) => {
      if (cell.current?.contains(target as Node)) return
      track.current!.style.transform = ''
      setStage('closed')
    }
    document.addEventListener('pointerdown', onTouch, true)
    return () => document.removeEventListener('pointerdown', onTouch, true)
  }, [stage])

  const press = async () => {
    if (stage === 'open') setStage('asked')
    if (stage !== 'asked') return
    setStage('deleting')
    if (!(await props.onDelete())) {
      if (track.current) close()
      return
    }
    const height = `${cell.current?.offsetHeight}px`
    cell.current?.animate([{ height }, { height: 0, padding: 0, opacity: 0 }], {
      ...COLLAPSE,
      duration: motionTime(180),
    })
  }
  const putBack = (event: MouseEvent) => {
    if (stage === 'closed' || room.current?.contains(event.target as Node)) return
    event.stopPropagation()
    if (stage !== 'deleting') close()
  }

  return (
    <div
      ref={cell}
      className={styles.cell}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerEnd}
      onPointerCancel={onPointerEnd}
    >
      <div ref={track} className={styles.track} onClickCapture={putBack}>
        {props.children}
        {stage !== 'closed' && (
          <div ref={room} className={styles.room} style={{ width: ROOM }}>
            <button
              type="button"
              className={styles.bin}
              data-open={stage !== 'open' || undefined}
              aria-label={stage === 'open' ? '删除' : '确认删除'}
              onClick={() => void press()}
            >
              {stage === 'deleting' ? (
                <SpinLoading color="white" style={{ '--size': '20px' }} />
              ) : (
                <DeleteOutline />
              )}
              {stage !== 'open' && '确认删除'}
            </button>
          </div>
        )}
      </div>
    </div>
  )
}

/** Else the browser takes the swipe for a scroll that goes on, and the next touch only for its end. */
const keep = (event: TouchEvent) => event.preventDefault()
