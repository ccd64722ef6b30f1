/** The door of the pickers. Each picker is awaited, and gives nothing when the user cancels. */
export type { PickerMode } from './date-picker-state'
export { FourPillars, type PillarIndexes, withPillar } from './four-pillars'
export { type LunarDatePickerOptions, type PickedMoment, showLunarDatePicker } from './lunar-date-picker'
export type { ModalPickerOptions, PickerRow } from './modal-picker'
export { PickHelper } from './pick-helper'
export { showPlacePicker } from './place-picker'
export type { PillarChoice } from './stem-branch-pickers'
