/**
 * Makes src/charts/liuren/generated/lesson-types.ts, which comes with the Liu Ren board, from the classical texts in
 * public/assets/liuren/, 0.json (甲子) to 59.json (癸亥), which are read when a page first shows them. Run it after a
 * change to a lesson's "keti" there.
 */
import { readFileSync, writeFileSync } from 'node:fs'

const BRANCHES = [...'子丑寅卯辰巳午未申酉戌亥']

const types = Array.from({ length: 60 }, (_, day) => {
  const { lessons } = JSON.parse(
    readFileSync(new URL(`../public/assets/liuren/${day}.json`, import.meta.url), 'utf8'),
  )
  return BRANCHES.map(upper => lessons[upper].keti.replaceAll('。', '')).join('|')
})
writeFileSync(
  new URL('../src/charts/liuren/generated/lesson-types.ts', import.meta.url),
  `/**
 * Made by tools/make-lesson-types.mjs: the classical types of the 720 lessons. A line is a day from 甲子 on, with a lesson
 * for each branch from 子 on that can stand above the day's stem.
 */
export const LESSON_TYPES = \`
${types.join('\n')}
\`
`,
)
