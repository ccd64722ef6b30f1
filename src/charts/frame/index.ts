/** The door of the chart view that all schools share: each sets it up with a `ChartViewDefinition`. */
export { useNoteText } from './ask-info-view'
export { BaseNoteWidget } from './base-note-widget'
export { BaseNoteWidgetState } from './base-note-widget-state'
export { QuietLine } from './board-area'
export { DateChangeButton } from './date-change-button'
export type * from './definition'
export { EmbeddedChart } from './embedded-chart'
export { DELETE_ENTRY, LAYOUT_ENTRY, SCREENSHOT_ENTRY, THEME_ENTRY } from './menu'
