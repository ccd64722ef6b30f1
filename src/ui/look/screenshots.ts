/** Pictures of a drawn area: taken, then saved to the photo gallery or shared. */
import { logger } from '../../base'
import { device, type SharedFile } from '../../platform'
import { showSuccessMessage } from '../overlays/toast'
import { embedded, fontsOf } from './picture-fonts'
import { MyTheme } from './theme'

/** Beyond this many pixels in one direction browsers give an empty picture. */
export const LONGEST_SIDE = 16_000
const LONGEST_FETCH = 15_000

export interface CaptureOptions {
  readonly pixelRatio?: number | undefined
  /** Told the address of each picture within the element that may be shown but not drawn: its place stays empty. */
  readonly onMissing?: (address: string) => void
}

/** As many pixels for each one of the page as the screen has. */
export const screenSharpness = () => Math.max(2, window.devicePixelRatio)

/** Draws an element, all that it contains included, as a PNG picture. */
export async function captureArea(
  element: HTMLElement,
  { pixelRatio = screenSharpness(), onMissing }: CaptureOptions = {},
): Promise<Uint8Array> {
  const [{ domToBlob }, cssText] = await Promise.all([import('modern-screenshot'), fontsOf(element)])
  const { scrollWidth: width, scrollHeight: height } = element
  const scale = Math.min(pixelRatio, LONGEST_SIDE / Math.max(width, height, 1))
  const picture = await domToBlob(element, {
    width,
    height,
    scale,
    type: 'image/png',
    backgroundColor: ownGround(element) ?? MyTheme.instance.palette.pageBackgroundColor,
    includeStyleProperties: declaredProperties(element),
    // The picture shows the whole area, not the part that was scrolled to.
    style: { overflow: 'visible', height: `${height}px`, maxHeight: 'none', transform: 'none' },
    // What scrolls within it stands as it was left.
    features: { restoreScrollPosition: element.scrollTop === 0 },
    onCloneEachNode: hideScrollbars,
    font: cssText === '' ? false : { cssText },
    fetch: { placeholderImage: image => fetchAnew(image, onMissing) },
  })
  return new Uint8Array(await picture.arrayBuffer())
}

const EMPTY_PICTURE = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

/** The browser's copy of a picture that was only to be shown may lack the server's leave to read it. */
async function fetchAnew(
  image: HTMLImageElement | SVGImageElement,
  onMissing: CaptureOptions['onMissing'],
): Promise<string> {
  const address = image instanceof HTMLImageElement ? image.currentSrc || image.src : image.href.baseVal
  try {
    return await embedded(address, { cache: 'reload', signal: AbortSignal.timeout(LONGEST_FETCH) })
  } catch (error) {
    logger.warn(`The picture ${address} cannot be drawn`, error)
    onMissing?.(address)
    return EMPTY_PICTURE
  }
}

/** In a picture a scrollbar scrolls nothing and covers a line. */
function hideScrollbars(node: Node): void {
  if (node instanceof HTMLElement) node.style.scrollbarWidth = 'none'
}

/** The colour that the element lies on by itself; nothing for one that lets something through. */
function ownGround(element: HTMLElement): string | undefined {
  const { backgroundColor } = getComputedStyle(element)
  return backgroundColor.startsWith('rgb(') ? backgroundColor : undefined
}

/** What no style sheet names has its default everywhere: copying all properties would take three times as long. */
function declaredProperties(element: HTMLElement): string[] {
  const names = new Set<string>()
  const add = (style: CSSStyleDeclaration) => {
    for (const name of style) if (!name.startsWith('--')) names.add(name)
  }
  const read = (rules: CSSRuleList) => {
    for (const rule of rules) {
      if (rule instanceof CSSStyleRule) add(rule.style)
      if ('cssRules' in rule) read(rule.cssRules as CSSRuleList)
    }
  }
  for (const sheet of document.styleSheets) {
    // Those that an extension of the browser adds from elsewhere cannot be read.
    if (!sheet.href || new URL(sheet.href).origin === location.origin) read(sheet.cssRules)
  }
  for (const { style } of element.querySelectorAll<HTMLElement>('[style]')) add(style)
  return [...names]
}

export const RepaintBoundaryUtils = {
  /** Shares a captured picture, or saves it to the photo gallery. */
  async savePhoto(bytes: Uint8Array, share: boolean): Promise<void> {
    const file: SharedFile = { name: 'screenshot.png', type: 'image/png', bytes }
    try {
      if (share) {
        await device().sharing.shareFile(file, 'screenshot.png')
        return
      }
      await device().sharing.savePicture(file)
      showSuccessMessage('保存成功！')
    } catch (error) {
      logger.error('The picture could not be saved or shared', error)
      showSuccessMessage(share ? '分享失败！' : '保存失败！')
    }
  },
}
