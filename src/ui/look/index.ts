/** The look: palettes, fonts, backgrounds, icons, and pictures of what is shown. */
export { BackgroundContainer } from './background-container'
export * from './backgrounds'
export { Changing, useChanging } from './changing'
export { LineIcon } from './line-icon'
export { WHOLE_IN_PICTURES } from './long-pictures'
export { motionTime } from './motion'
export { captureArea, RepaintBoundaryUtils } from './screenshots'
export { startUi } from './start'
export {
  FONT_SIZE_OFFSETS,
  MyTheme,
  type ThemeSettings,
  useTheme,
} from './theme'
export { FONT_STACKS, showTheme } from './theme-variables'
