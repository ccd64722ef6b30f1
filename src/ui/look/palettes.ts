/** The colours of the three palettes, and those that only tell light from dark. All are CSS texts. */

/** The ten colours that each palette names. */
export interface Palette {
  readonly pageBackgroundColor: string
  readonly panelBackgroundColor: string
  readonly cardBackgroundColor: string
  readonly lineColor: string
  readonly textColor: string
  readonly secondaryTextColor: string
  readonly strongTextColor: string
  readonly greenColor: string
  readonly redColor: string
  readonly frameColor: string
  /** The icons of the system's status bar: dark ones on a light page. */
  readonly statusBarStyle: 'dark' | 'light'
}

const LIGHT: Palette = {
  pageBackgroundColor: '#F6F6F6',
  panelBackgroundColor: '#E8E8E8',
  cardBackgroundColor: '#FFFFFF',
  lineColor: '#D4D4D4',
  textColor: '#000000',
  secondaryTextColor: '#362C2396',
  strongTextColor: '#362C23E6',
  greenColor: '#689C3B',
  redColor: '#D53023',
  frameColor: '#362C2380',
  statusBarStyle: 'dark',
}

const DARK: Palette = {
  ...LIGHT,
  pageBackgroundColor: '#000000',
  panelBackgroundColor: '#313131',
  cardBackgroundColor: '#151515',
  lineColor: '#FBFBF940',
  textColor: '#F7E4C6DC',
  secondaryTextColor: '#F7E4C680',
  strongTextColor: '#F7E4C6E6',
  frameColor: '#F7E4C680',
  statusBarStyle: 'light',
}

const GREEN: Palette = {
  ...LIGHT,
  pageBackgroundColor: '#CCE0CF',
  panelBackgroundColor: '#CCE8CF',
  cardBackgroundColor: '#DFF2EB',
}

export const PALETTES: readonly Palette[] = [LIGHT, DARK, GREEN]

/** The colours of the AI half have a light and a dark value, whichever palette is chosen. */
export const MODE_COLORS: Readonly<Record<string, readonly [light: string, dark: string]>> = {
  '--dialog-text': ['#000000C3', '#FFFFFFC3'],
  '--dialog-background': ['#FFFFFF', '#303030'],
  '--sheet-title': ['#929292', '#898989'],
  '--container-background': ['#FFFFFF', '#000000'],
  '--bubble-own': ['#95EC69', '#2B6B3A'],
  '--bubble-other': ['#FFFFFF', '#262626'],
  '--code-background': ['#F4F4F5', '#1E1E1E'],
}
