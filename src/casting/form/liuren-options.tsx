/** The options area of Liu Ren, which the forms of Liu Yao and Zi Wei show as well. */
import { BRANCHES, MONTH_GENERAL_NAMES } from '../../calendar'
import { FormRow, Menu, type MenuItem } from './controls'
import { FoldedOptions } from './options-area'
import type { FormProps, SchoolOption } from './school'

const MONTH_GENERALS: readonly MenuItem<number>[] = MONTH_GENERAL_NAMES.map((name, value) => ({
  value,
  text: `${BRANCHES[value]}-${name}`,
}))

const NOBLE_PERSONS: readonly MenuItem<number>[] = ['自动', '昼贵', '夜贵'].map((text, value) => ({
  value,
  text,
}))

export const LIUREN_RULES: readonly SchoolOption[] = [
  {
    label: '贵人起法：',
    choices: ['甲戊庚牛羊', '甲羊戊庚牛'],
    preference: 'lrGuiRenType',
    field: 'LiuRenGuirenType',
  },
  {
    label: '涉害取法：',
    choices: ['孟仲法', '涉害深度法'],
    preference: 'lrSheHaiType',
    field: 'LiuRenShehaiType',
  },
]

export function LiurenOptions({ form }: FormProps) {
  const { ppItem } = form
  return (
    <>
      <FormRow label="月将：">
        <Menu
          label="月将："
          value={ppItem.LiuRenYuejiang ?? 0}
          items={MONTH_GENERALS}
          onChosen={general => form.chooseGeneral(general)}
        />
      </FormRow>
      <FormRow label="贵人：">
        <Menu
          label="贵人："
          value={ppItem.GuirenMethod}
          items={NOBLE_PERSONS}
          onChosen={method =>
            form.update(() => {
              ppItem.GuirenMethod = method
            })
          }
        />
      </FormRow>
      <FoldedOptions form={form} title="其他设置：" options={LIUREN_RULES} />
    </>
  )
}
