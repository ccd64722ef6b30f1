/** The casting rules of a school: a summary that unfolds into the choices. */
import { ChartRadio, ChartRadioGroup } from '../../ui'
import { FormRow, ValueButton } from './controls'
import styles from './form.module.css'
import { choiceText, type FormProps, type SchoolOption } from './school'

export function FoldedOptions(props: {
  readonly form: FormProps['form']
  readonly title: string
  readonly options: readonly SchoolOption[]
  /** A single choice folds the area again. */
  readonly closesOnChoice?: boolean
}) {
  const { form, options } = props
  const toggle = () =>
    form.show(() => {
      form.isOptionsExpanded = !form.isOptionsExpanded
    })
  const choose = (option: SchoolOption, value: number) => {
    form.chooseOption(option, value)
    if (props.closesOnChoice) toggle()
  }
  return (
    <>
      <FormRow label={props.title}>
        <ValueButton expanded={form.isOptionsExpanded} onPress={toggle}>
          {options
            .filter(option => option.field)
            .map(option => choiceText(option, form.optionValue(option)))
            .join('-')}
        </ValueButton>
      </FormRow>
      {form.isOptionsExpanded &&
        options.map(option => (
          <div key={option.preference} className={styles.option}>
            {option.label && <span className={styles.optionLabel}>{option.label}</span>}
            <ChartRadioGroup
              value={form.optionValue(option)}
              onChanged={(value: number) => choose(option, value)}
            >
              {option.choices.map((text, value) => (
                <ChartRadio key={text} value={value}>
                  {text}
                </ChartRadio>
              ))}
            </ChartRadioGroup>
          </div>
        ))}
    </>
  )
}
