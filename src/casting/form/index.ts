/** The door of the input forms: those of the schools, and what a further school's form is made of. */
export { BasePaipanInputWidget, CastButton, cast } from './base-paipan-input-widget'
export { type CastOptions, showPaipanDetail } from './cast'
export { DateRows } from './date-rows'
export type { BasePaipanInputWidgetState } from './form-state'
export { LIUREN_RULES, LiurenOptions } from './liuren-options'
export { exactTime } from './methods'
export type { FormProps, PaipanMethodTab, PaipanSchool } from './school'
export { BaziPaipanInputWidget, LiurenPaipanInputWidget, QimenPaipanInputWidget } from './schools'
