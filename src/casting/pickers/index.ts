/** The door of the pickers. Each picker is awaited, and gives nothing when the user cancels. */
export type { MomentSource, PickerMode } from './date-picker-state'
export { FourPillars } from './four-pillars'
export { showLunarDatePicker } from './lunar-date-picker'
export { PickHelper } from './pick-helper'
export { showPlacePicker } from './place-picker'
