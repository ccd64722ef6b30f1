/**
 * Cuts the classical texts of the Liu Ren board into what one chart needs of them: of sixty days, one.
 *
 *   node tools/make-liuren-texts.mjs FOLDER
 *
 * FOLDER holds liuren-lessons.json and liuren-jiyingqian.json (720 lessons each, by their key such as 甲子寅),
 * liuren-cases.json (classical cases by lesson), liuren-help.json and liuren-palace-help.json.
 *
 * Makes public/assets/liuren/0.json (甲子) to 59.json (癸亥), images.json and palaces.json, which are read when a page
 * first shows them, and src/charts/liuren/generated/lesson-types.ts, which comes with the board.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const folder = process.argv[2]
if (!folder) throw new Error('Name the folder with the texts')
const read = name => JSON.parse(readFileSync(join(folder, `liuren-${name}.json`), 'utf8'))
const target = new URL('../public/assets/liuren/', import.meta.url)
const write = (name, value) => writeFileSync(new URL(`${name}.json`, target), JSON.stringify(value))

const STEMS = [...'甲乙丙丁戊己庚辛壬癸']
const BRANCHES = [...'子丑寅卯辰巳午未申酉戌亥']
const DAYS = Array.from({ length: 60 }, (_, day) => STEMS[day % 10] + BRANCHES[day % 12])

const lessons = new Map(read('lessons').map(lesson => [lesson.key, lesson]))
const books = new Map(read('jiyingqian').map(lesson => [lesson.key, lesson]))
const cases = read('cases')

mkdirSync(target, { recursive: true })
DAYS.forEach((day, index) => {
  const entries = BRANCHES.map(upper => {
    const { keming, keti, keyi, jiepan, duanyu, bifayun, fenleizhan } = lessons.get(day + upper)
    const { intro, jieshi } = books.get(day + upper)
    return [upper, { keming, keti, keyi, jiepan, duanyu, bifayun, fenleizhan, intro, jieshi }]
  })
  write(index, {
    day,
    lessons: Object.fromEntries(entries),
    cases: cases
      .filter(({ case_key }) => case_key.startsWith(day))
      .map(({ case_key, original_title, diagram_lines, interpretation }) => ({
        upper: case_key[2],
        title: original_title,
        diagram: diagram_lines,
        interpretation,
      })),
  })
})
write('images', read('help'))
write('palaces', read('palace-help'))

const types = DAYS.map(day =>
  BRANCHES.map(upper => lessons.get(day + upper).keti.replaceAll('。', '')).join('|'),
)
writeFileSync(
  new URL('../src/charts/liuren/generated/lesson-types.ts', import.meta.url),
  `/**
 * Made by tools/make-liuren-texts.mjs: the classical types of the 720 lessons. A line is a day from 甲子 on, with a lesson
 * for each branch from 子 on that can stand above the day's stem.
 */
export const LESSON_TYPES = \`
${types.join('\n')}
\`
`,
)
