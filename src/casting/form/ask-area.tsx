/** The top of the card: the question with the people it concerns, or the name and sex of the person charted. */
import { AddOutline, CloseCircleOutline } from 'antd-mobile-icons'
import type { Contact } from '../../notes'
import { feel, showSuccessMessage } from '../../ui'
import { showLunarDatePicker } from '../pickers'
import { InputEditor } from './controls'
import { civilDateText } from './date-rows'
import styles from './form.module.css'
import type { BasePaipanInputWidgetState } from './form-state'
import type { FormProps } from './school'

export function AskArea({ form }: FormProps) {
  const { ppItem, school, asksName } = form
  const label = asksName ? '姓名：' : '占事：'
  return (
    <>
      <div className={styles.row}>
        <span className={styles.label}>{label}</span>
        <InputEditor
          label={label}
          hint={asksName ? '输入姓名' : '输入分析的事情'}
          initialText={ppItem.Title}
          onChanged={text =>
            form.write(() => {
              ppItem.Title = text
            })
          }
        />
        {asksName && <SexSwitch form={form} />}
        {!school.isNatalChart && form.canAddPerson && (
          <button type="button" className={styles.addPerson} onClick={() => addPerson(form)}>
            本命
            <AddOutline />
          </button>
        )}
      </div>
      {ppItem.PaipanCustomers.map(person => (
        <PersonRow key={keyOf(person)} form={form} person={person} />
      ))}
    </>
  )
}

function addPerson(form: BasePaipanInputWidgetState): void {
  showSuccessMessage('添加课主年命')
  form.addPerson()
}

function SexSwitch({ form }: FormProps) {
  return (
    <div
      className={styles.sexes}
      role="radiogroup"
      aria-label="性别"
      data-second={form.genderText === '女' || undefined}
    >
      {(['男', '女'] as const).map(sex => (
        <button
          key={sex}
          type="button"
          role="radio"
          aria-checked={form.genderText === sex}
          onClick={() =>
            form.update(() => {
              form.genderText = sex
            })
          }
        >
          {sex}
        </button>
      ))}
    </div>
  )
}

function PersonRow({ form, person }: FormProps & { readonly person: Contact }) {
  const changeSex = () => {
    feel()
    form.update(() => {
      person.gender = (person.gender + 1) % 2
    })
  }
  return (
    <div className={styles.person}>
      <button type="button" className={styles.link} aria-label="性别" onClick={changeSex}>
        {person.gender === 1 ? '男' : '女'}
      </button>
      <span className={styles.personLabel}>本命: </span>
      <button type="button" className={styles.link} onClick={() => void pickBirthday(form, person)}>
        {civilDateText(person.year!, person.month!, person.day!)}
      </button>
      <InputEditor
        label="课主姓名"
        hint="输入姓名"
        initialText={person.name}
        onChanged={name =>
          form.write(() => {
            person.name = name
          })
        }
      />
      <button
        type="button"
        className={styles.remove}
        aria-label="删除课主"
        onClick={() => form.removePerson(person)}
      >
        <CloseCircleOutline />
      </button>
    </div>
  )
}

async function pickBirthday(form: BasePaipanInputWidgetState, person: Contact): Promise<void> {
  const { year, month, day } = person
  const currentTime = { year: year!, month: month!, day: day!, hour: 1, minute: 1, second: 0 }
  const picked = await showLunarDatePicker({ currentTime, showTime: false })
  if (!picked) return
  form.update(() => {
    person.year = picked.time.year
    person.month = picked.time.month
    person.day = picked.time.day
  })
}

const keys = new WeakMap<Contact, number>()
let lastKey = 0

/** Rows belong to their person: a row that is removed takes its own texts along and no others. */
function keyOf(person: Contact): number {
  const key = keys.get(person) ?? ++lastKey
  keys.set(person, key)
  return key
}
