/** Tells who answers in a group, as long as nobody has. */
import { LineIcon } from '../../ui'
import styles from './groups.module.css'

const TIPS = [
  {
    text: '未选择成员时，系统将随机指派',
    icon: 'M3 7h4l10 10h4M3 17h4l3-3M14 10l3-3h4M18.5 4.5 21 7l-2.5 2.5M18.5 14.5 21 17l-2.5 2.5',
  },
  {
    text: '系统会记住上次使用的成员',
    icon: 'M7 6h10a1 1 0 0 1 1 1v10a1 1 0 0 1-1 1H7a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1zM10 3v3M14 3v3M10 18v3M14 18v3M3 10h3M3 14h3M18 10h3M18 14h3',
  },
]

export function GroupEmptyBoard() {
  return (
    <section className={styles.tips}>
      <h2>
        <img src="icon.svg" width={20} height={20} alt="" />
        小提示
      </h2>
      {TIPS.map(({ text, icon }) => (
        <p key={text}>
          <LineIcon path={icon} size={14} />
          <span>{text}</span>
        </p>
      ))}
    </section>
  )
}
