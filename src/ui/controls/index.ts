/** The shared controls: buttons, fields, selectors, lists. */
export * from './blocks'
export * from './buttons'
export { copyText } from './clipboard'
export { GroupListWidget } from './group-list'
export * from './note-search'
export { Pager } from './pager'
export { PromptTagsSelector } from './prompt-tags-selector'
export { ChartRadio, ChartRadioGroup } from './radio-group'
export { type SearchTextFieldProps, SearchTextFieldWidget } from './search-text-field'
export { Segments } from './segments'
export {
  ItemSearchSelector,
  type ItemSearchSelectorProps,
  MultiItemSelector,
  type SelectorItem,
  Tag,
} from './selectors'
export * from './text-fields'
export { VerifyCodeInput } from './verify-code-input'
