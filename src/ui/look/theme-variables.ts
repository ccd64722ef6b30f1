/** Writes the look on the document as CSS variables, and loads a chosen font when it is needed. */
import { logger } from '../../base'
import { BackgroundManager } from './backgrounds'
import { MODE_COLORS } from './palettes'
import { FONT_SIZE_NAMES, fontSize, MyTheme } from './theme'
import './theme.css'

const SYSTEM_FONTS = `system-ui, -apple-system, 'PingFang SC', 'Noto Sans SC', 'Noto Sans CJK SC', 'Microsoft YaHei', sans-serif`

/** By font family index: the platform's own, a Kai style that is loaded, and two that systems bring along. */
export const FONT_STACKS = [
  SYSTEM_FONTS,
  `'LXGW WenKai', 'Kaiti SC', STKaiti, KaiTi, ${SYSTEM_FONTS}`,
  `'Kaiti SC', STKaiti, KaiTi, 'AR PL UKai CN', 'LXGW WenKai', ${SYSTEM_FONTS}`,
  `FangSong, STFangsong, 'FangSong SC', 'Songti SC', SimSun, 'Noto Serif CJK SC', serif`,
] as const

/** The look as CSS variables. */
export function themeVariables(theme: MyTheme, backgrounds: BackgroundManager): Record<string, string> {
  const { palette } = theme
  const variables: Record<string, string> = {
    // The page, boxes on it, cards (translucent over a picture), cards that hide what is below, and every other row of a
    // table on a card (translucent likewise).
    '--page-background': palette.pageBackgroundColor,
    '--panel-background': palette.panelBackgroundColor,
    // Over a picture, a panel of its colour alone would go unseen.
    '--panel-edge': backgrounds.currentPicture ? palette.frameColor : 'transparent',
    '--card-background': withAlpha(palette.cardBackgroundColor, backgrounds.bgColorAlpha),
    '--card-solid': palette.cardBackgroundColor,
    '--row-background': withAlpha(palette.pageBackgroundColor, backgrounds.bgColorAlpha),
    '--sheet-background': theme.isDark ? '#1C1C1C' : palette.pageBackgroundColor,
    // Of bars under which a page scrolls away: over the picture of all pages, the same part of that picture.
    '--bar-background': backgrounds.currentPicture
      ? 'var(--page-picture) center / cover no-repeat fixed'
      : palette.pageBackgroundColor,
    '--line': palette.lineColor,
    '--text': palette.textColor,
    '--text-secondary': palette.secondaryTextColor,
    '--text-strong': palette.strongTextColor,
    '--green': palette.greenColor,
    '--red': palette.redColor,
    '--frame': palette.frameColor,
    '--font-family': FONT_STACKS[theme.fontFamilyIndex]!,
  }
  for (const [name, [light, dark]] of Object.entries(MODE_COLORS))
    variables[name] = theme.isDark ? dark : light
  for (const name of FONT_SIZE_NAMES) variables[`--font-${name}`] = `${fontSize(name)}px`
  return variables
}

function withAlpha(color: string, alpha: number): string {
  return alpha === 255 ? color : `${color}${alpha.toString(16).padStart(2, '0')}`
}

/** Shows the look on the document now and after every change, until the returned function is called. */
export function showTheme(root: HTMLElement = document.documentElement): () => void {
  const theme = MyTheme.instance
  const backgrounds = BackgroundManager.instance
  const show = () => {
    for (const [name, value] of Object.entries(themeVariables(theme, backgrounds))) {
      root.style.setProperty(name, value)
    }
    // A full address: a relative one would be sought beside the style sheet that uses it.
    const picture = backgrounds.currentPicture
    root.style.setProperty(
      '--page-picture',
      picture ? `url("${new URL(picture, document.baseURI).href}")` : 'none',
    )
    root.style.colorScheme = theme.isDark ? 'dark' : 'light'
    let bar = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')
    if (!bar) {
      bar = document.createElement('meta')
      bar.name = 'theme-color'
      document.head.append(bar)
    }
    bar.content = theme.palette.pageBackgroundColor
    if (theme.fontFamilyIndex === 1 || theme.fontFamilyIndex === 2) {
      // In 97 slices, of which the browser loads those that it shows.
      import('lxgw-wenkai-webfont/lxgwwenkai-regular.css').catch(error =>
        logger.warn('The Kai font could not be loaded', error),
      )
    }
  }
  show()
  const stops = [theme.subscribe(show), backgrounds.subscribe(show)]
  return () => {
    for (const stop of stops) stop()
  }
}
