/** The sheet in which the methods of the plate are chosen. */
import { useState } from 'react'
import { replacedAt } from '../../base'
import { ChartRadio, ChartRadioGroup, openModalBottomSheet } from '../../ui'
import styles from './method-dialog.module.css'
import { chosenMethods, keepMethods, METHODS } from './methods'
import type { QiMenView } from './options'

/** Closed in any other way than by its button, it changes nothing. */
export async function showMethods(view: QiMenView): Promise<void> {
  const chosen = await openModalBottomSheet<readonly number[]>(
    close => (
      <MethodDialog initial={chosenMethods(view.note)} isStored={view.note.isOnServer} onConfirm={close} />
    ),
    { title: '选择盘式-定局-神煞-寄宫', heightFactor: 'content', disableEvent: true },
  )
  if (!chosen) return
  keepMethods(view.note, chosen)
  view.resetPaipan()
}

function MethodDialog(props: {
  readonly initial: readonly number[]
  readonly isStored: boolean
  readonly onConfirm: (chosen: readonly number[]) => void
}) {
  const [chosen, choose] = useState(props.initial)
  return (
    <div className={styles.dialog}>
      {METHODS.map(({ label, choices }, method) => (
        <div key={label} className={styles.method}>
          <span>{label}</span>
          <ChartRadioGroup
            value={chosen[method]}
            onChanged={choice => choose(before => replacedAt(before, method, choice))}
          >
            {choices.map((text, choice) => (
              <ChartRadio key={text} value={choice}>
                {text}
              </ChartRadio>
            ))}
          </ChartRadioGroup>
        </div>
      ))}
      {/* The server takes no other methods for a note that it has. */}
      {props.isStored && <p className={styles.hint}>已保存的笔记仍按原盘式打开</p>}
      <button type="button" className={styles.confirm} onClick={() => props.onConfirm(chosen)}>
        确定
      </button>
    </div>
  )
}
