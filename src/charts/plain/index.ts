/** The door of the pages for notes without a chart. */
export { NotePage } from './note-page'
export { WuhouPage } from './wuhou-page'
export { ZeriPage } from './zeri-page'
