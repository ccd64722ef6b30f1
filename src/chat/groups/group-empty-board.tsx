/** Tells who answers in a group, as long as nobody has. */
import { LineIcon } from '../../ui'
import styles from './groups.module.css'

const TIPS = [
  {
    text: '每位成员都会回答你的问题',
    icon: 'M9 11a3.5 3.5 0 1 0 0-7 3.5 3.5 0 0 0 0 7zM2.5 20c.5-4 3-6 6.5-6s6 2 6.5 6M15.5 4.5a3.5 3.5 0 0 1 0 6M18 14.5c2 .8 3.2 2.7 3.5 5.5',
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
