/** The door of the casting settings, which the settings screen shows in its sheets. */
export { PaipanSettingView } from './paipan-setting-view'
