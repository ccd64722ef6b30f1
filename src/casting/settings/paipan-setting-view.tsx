/** The chart settings: options of two choices each, kept as they are chosen. Screens read them when they start. */
import { useState } from 'react'
import { type PreferenceOf, preferences } from '../../local'
import { Segments } from '../../ui'
import styles from './settings.module.css'

interface Option {
  readonly label: string
  /** The first one stands for true. */
  readonly choices: readonly [string, string]
  readonly key: PreferenceOf<'boolean'>
  readonly initial: boolean
}

const ON_OFF = ['打开', '关闭'] as const

const SECTIONS: readonly { readonly title: string; readonly options: readonly Option[] }[] = [
  {
    title: '通用选项',
    options: [
      { label: '晚子时', choices: ['当日', '次日'], key: 'isWanZiShiToday', initial: false },
      { label: '排盘顶部保存按钮', choices: ['显示', '隐藏'], key: 'isShowQuickSaveBtn', initial: true },
      { label: '记录列表显示五行色', choices: ON_OFF, key: 'noteListShowWXColor', initial: true },
      { label: '记录列表精简显示', choices: ON_OFF, key: 'noteListShowShort', initial: false },
      { label: 'Ai问盘浮动按钮', choices: ON_OFF, key: 'aiButtonOpen', initial: true },
    ],
  },
  {
    title: '六壬排盘设置',
    options: [
      { label: '丁卯己卯辛卯日-伏吟用刑', choices: ON_OFF, key: 'lrXinmaoFuyinYongxing', initial: false },
    ],
  },
]

export function PaipanSettingView() {
  return (
    <div className={styles.panel}>
      {SECTIONS.map(({ title, options }) => (
        <section key={title} aria-label={title}>
          <h2 className={styles.section}>{title}</h2>
          {options.map(option => (
            <OptionCard key={option.key} option={option} />
          ))}
        </section>
      ))}
    </div>
  )
}

function OptionCard({ option: { label, choices, key, initial } }: { readonly option: Option }) {
  const [isFirst, setFirst] = useState(() => preferences().getBool(key) ?? initial)
  return (
    <div className={styles.option} role="group" aria-label={label}>
      <span className={styles.label}>{label}</span>
      <Segments
        options={choices}
        value={choices[isFirst ? 0 : 1]}
        onChange={choice => {
          setFirst(choice === choices[0])
          preferences().set(key, choice === choices[0])
        }}
      />
    </div>
  )
}
