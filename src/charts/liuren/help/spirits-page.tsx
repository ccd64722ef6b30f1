/** All spirits by branch. The chosen category also decides which ones the palaces show. */
import { type Line, Paragraphs } from '../../frame'
import type { LiurenProps } from '../options'
import { allSpirits, spiritCategories } from '../spirits'
import { ChoiceColumn } from './choice-column'

export function SpiritsPage({ chart, choices, view }: LiurenProps) {
  const { spiritCategory } = choices
  const lines = allSpirits(chart, spiritCategory).map(
    ({ branch, chosen, others }): Line => [
      { text: `${branch}：`, isBold: true },
      { text: chosen.map(name => `${name} `).join('') },
      { text: others.join(' '), color: 'label' },
    ],
  )
  return (
    <ChoiceColumn
      label="神煞分类"
      choices={spiritCategories()}
      chosen={spiritCategory}
      onChosen={category => view.choose({ spiritCategory: category })}
    >
      <Paragraphs lines={lines} />
    </ChoiceColumn>
  )
}
