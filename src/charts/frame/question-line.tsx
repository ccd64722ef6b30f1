/** The question that a chart was cast for, as it is being typed; nothing while there is none. */
import type { NoteSaver } from '../../notes'
import { useNoteText } from './ask-info-view'
import styles from './people.module.css'

export function QuestionLine({ saver }: { readonly saver: NoteSaver }) {
  const question = useNoteText(saver, 'Title')
  return question && <p className={styles.question}>占事：{question}</p>
}
