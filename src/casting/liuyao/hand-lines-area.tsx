/** Six lines to set by hand, and the moment of the chart. */
import { DateRows, type FormProps } from '../form'
import styles from './liuyao.module.css'
import { YaoBar } from './yao-bar'
import { handLineName, type YaoLines } from './yao-lines'

export function HandLinesArea({ form, lines }: FormProps & { readonly lines: YaoLines }) {
  return (
    <>
      <div className={styles.handLines}>
        {lines.shoudongYaoList.map((value, line) => (
          <button key={line} type="button" onClick={() => form.update(() => lines.turnLine(line))}>
            <YaoBar line={line} name={handLineName(value)} />
          </button>
        ))}
      </div>
      <DateRows form={form} />
    </>
  )
}
