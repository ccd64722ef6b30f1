/** The door of the notes tab and the notebook page, which are loaded when they are first opened. */
export { GroupSettingView } from './group-setting-view'
export { NotesPage } from './notes-page'
