/** 旺衰: the twelve growth stages of one element in a ring, and the strength of all five in the chart's month. */
import { CheckCircleFill, DownOutline } from 'antd-mobile-icons'
import { useState } from 'react'
import { ELEMENTS, type Element } from '../../../calendar'
import { showPopup } from '../../../ui'
import { Runs, sign } from '../../frame'
import type { LiurenProps } from '../options'
import { membersOf, type Stage, stagesOf, strengthsIn } from './stages'
import styles from './stages-page.module.css'

/** The stages as they run round the ring, row by row; the centre follows after 冠带. */
const TOP = [3, 4, 5, 6, 7]
const BOTTOM = [1, 0, 11, 10, 9]

export function StagesPage({ chart }: LiurenProps) {
  const [element, choose] = useState<Element>('木')
  const stages = stagesOf(element)
  const month = chart.siZhu[3]
  const cells = (places: readonly number[]) =>
    places.map(place => <StageCell key={place} stage={stages[place]} />)
  return (
    <div className={styles.page}>
      <header className={styles.head}>
        <h3>五行长生</h3>
        <button
          type="button"
          className={styles.selector}
          data-keeps-free
          onClick={({ currentTarget }) =>
            void showPopup<Element>(
              currentTarget,
              close => <ElementList chosen={element} onChosen={close} />,
              { align: 'end' },
            ).then(chosen => chosen && choose(chosen))
          }
        >
          <Runs line={[{ text: membersOf(element), color: element, isBold: true }]} />
          <DownOutline />
        </button>
      </header>
      <div className={styles.ring}>
        {cells(TOP)}
        {cells([2])}
        <div className={styles.centre}>
          长生十二状态
          <span>按五行分({element})</span>
        </div>
        {cells([8])}
        {cells(BOTTOM)}
      </div>
      <h3>五行旺衰 - {month}月</h3>
      <div className={styles.strengths}>
        {strengthsIn(month).map(({ element: other, strength }) => (
          <span key={other}>
            <Runs line={[{ text: other, color: other }, strength]} />
          </span>
        ))}
      </div>
    </div>
  )
}

const StageCell = ({ stage }: { readonly stage: Stage }) => (
  <div className={styles.stage}>
    <span>
      <Runs line={[{ text: stage.name, color: stage.color, isBold: true }]} />
    </span>
    <span>
      <Runs line={[{ ...sign(stage.branch), isBold: true }]} />
    </span>
  </div>
)

function ElementList(props: { readonly chosen: Element; readonly onChosen: (element: Element) => void }) {
  return (
    <div className={styles.elements} role="listbox">
      {ELEMENTS.map(element => (
        <button
          key={element}
          type="button"
          role="option"
          aria-selected={element === props.chosen}
          onClick={() => props.onChosen(element)}
        >
          <Runs line={[{ text: membersOf(element), color: element }]} />
          {element === props.chosen ? <CheckCircleFill /> : <span className={styles.unchosen} />}
        </button>
      ))}
    </div>
  )
}
