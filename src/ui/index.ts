/** The door of the user interface: the look, the page stack, dialogs, texts and the shared controls. */
export { BackgroundContainer } from './background-container'
export * from './backgrounds'
export * from './blocks'
export * from './buttons'
export { showCentre } from './centre'
export { Changing, useChanging } from './changing'
export { copyText } from './clipboard'
export { type ConfirmOptions, DialogTool } from './dialog-tool'
export * from './dialogs'
export * from './error-texts'
export { EnhancedErrorWidget, showErrorMessageEnhanced } from './errors'
export { GlobalAlert } from './global-alert'
export { GroupListWidget } from './group-list'
export { LineIcon } from './line-icon'
export { openExternal, openLink } from './links'
export { EmptyView, FailedView, type Loaded, LoadedView, useLoaded } from './loaded'
export { type BackGuard, navigator, type OverlayHandle } from './navigator'
export { leaveTextField, NavigatorUtils } from './navigator-utils'
export * from './note-search'
export { type OnDemand, onDemand } from './on-demand'
export { Page, PageAction, type PageProps } from './page'
export { ErrorPage, errorText } from './page-errors'
export { useBackGuard, useCanGoBack, useIsTopPage } from './page-hooks'
export { PageStack } from './page-stack'
export * from './palettes'
export { type PopupOptions, showPopup } from './popup'
export { PromptTagsSelector } from './prompt-tags-selector'
export { ChartRadio, ChartRadioGroup } from './radio-group'
export * from './routes'
export { captureArea, prepareCapture, RepaintBoundaryUtils } from './screenshots'
export { type SearchTextFieldProps, SearchTextFieldWidget } from './search-text-field'
export { Segments } from './segments'
export {
  ItemSearchSelector,
  type ItemSearchSelectorProps,
  MultiItemSelector,
  type SelectorItem,
  Tag,
} from './selectors'
export { openModalBottomSheet, type SheetOptions } from './sheet'
export { startUi } from './start'
export * from './text-fields'
export * from './texts'
export {
  FONT_SIZE_OFFSETS,
  FontSize,
  type FontSizeName,
  MyTheme,
  type ThemeSettings,
  useTheme,
} from './theme'
export { FONT_STACKS } from './theme-variables'
export { feel, showErrorMessage, showLoading, showSuccessMessage, Toast } from './toast'
export { type StateSource, useBloc, useOwnBloc } from './use-bloc'
export { VerifyCodeInput } from './verify-code-input'
