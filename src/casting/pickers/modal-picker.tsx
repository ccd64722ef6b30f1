/** A sheet of wheels over a tree of rows: each wheel lists the children of the row chosen on the wheel before it. */
import { useState } from 'react'
import { openModalBottomSheet } from '../../ui'
import styles from './modal-picker.module.css'
import { Wheel, Wheels } from './wheel'
import { landWheels, type WheelMotion } from './wheel-motion'

export interface PickerRow {
  readonly text: string
  /** Stands out by its colour: the value that the picker was opened with. */
  readonly marked?: boolean
  readonly children?: readonly PickerRow[]
}

export interface ModalPickerOptions {
  readonly title: string
  /** The row chosen on each wheel at first. */
  readonly selecteds: readonly number[]
  /** What each wheel chooses, for those who hear the page. */
  readonly labels: readonly string[]
  /** The widths of the wheels against each other. */
  readonly shares?: readonly number[]
  /** "small": rows of long names, which take two lines. */
  readonly size?: 'large' | 'small'
  readonly background?: string
}

/** Gives the row chosen on each wheel; nothing when the user cancels. */
export function openModalPicker(
  rows: readonly PickerRow[],
  options: ModalPickerOptions,
): Promise<readonly number[] | undefined> {
  const { background = 'var(--card-solid)' } = options
  return openModalBottomSheet<readonly number[]>(
    close => <ModalPicker rows={rows} options={options} background={background} close={close} />,
    { heightFactor: 'content', disableEvent: true, background },
  )
}

function ModalPicker(props: {
  readonly rows: readonly PickerRow[]
  readonly options: ModalPickerOptions
  readonly background: string
  readonly close: (selecteds?: readonly number[]) => void
}) {
  const { rows, options, close } = props
  const { title, labels, shares, size = 'large' } = options
  const [selecteds] = useState(() => [...options.selecteds])
  const [, redraw] = useState(0)
  const [wheels] = useState(() => new Set<WheelMotion>())
  const columns = columnsOf(rows, selecteds)

  const choose = (column: number, row: number): void => {
    const before = columnsOf(rows, selecteds).map((list, i) => list[selecteds[i]]?.text)
    selecteds[column] = row
    // The wheels after it stay on the same name where the new list has it.
    for (let next = column + 1; next < selecteds.length; next++) {
      const list = columnsOf(rows, selecteds)[next]
      selecteds[next] = Math.max(
        0,
        list.findIndex(({ text }) => text === before[next]),
      )
    }
    redraw(count => count + 1)
  }

  return (
    <div className={styles.picker}>
      <div className={styles.header}>
        <button type="button" className={styles.cancel} onClick={() => close()}>
          取消
        </button>
        <div className={styles.title}>{title}</div>
        <button
          type="button"
          className={styles.confirm}
          onClick={() => {
            landWheels(wheels)
            close([...selecteds])
          }}
        >
          确定
        </button>
      </div>
      <div className={styles.body} data-size={size}>
        <Wheels ground={props.background}>
          {columns.map((list, column) => (
            <Wheel
              key={labels[column]}
              label={labels[column]}
              rows={list.map(({ text }) => text)}
              marked={list.findIndex(({ marked }) => marked)}
              index={selecteds[column]}
              onChange={row => choose(column, row)}
              wheels={wheels}
              share={shares?.[column]}
            />
          ))}
        </Wheels>
      </div>
    </div>
  )
}

/** The list of each wheel; an empty one where the chosen row has no children. */
function columnsOf(rows: readonly PickerRow[], selecteds: readonly number[]): (readonly PickerRow[])[] {
  let list = rows
  return selecteds.map(selected => {
    const column = list
    list = column[selected]?.children ?? []
    return column
  })
}
