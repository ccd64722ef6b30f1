/**
 * The loaded fonts as a picture needs them. A picture loads nothing by itself, and a whole Chinese font would make it
 * several megabytes larger: it is given the slices that hold its characters.
 */

/** The rules of those slices, each with its file within; empty when the area is drawn in fonts of the system. */
export async function fontsOf(area: HTMLElement): Promise<string> {
  const families = getComputedStyle(area).fontFamily
  const characters = charactersOf(area)
  const rules = [...document.styleSheets].flatMap(fontRules).filter(({ style }) => {
    const family = style.getPropertyValue('font-family').replace(/["']/g, '')
    return families.includes(family) && holdsAny(style.getPropertyValue('unicode-range'), characters)
  })
  return (await Promise.all(rules.map(withFile))).join('\n')
}

function fontRules(sheet: CSSStyleSheet): CSSFontFaceRule[] {
  // Those that an extension of the browser adds from elsewhere cannot be read.
  if (sheet.href && new URL(sheet.href).origin !== location.origin) return []
  return [...sheet.cssRules].filter(rule => rule instanceof CSSFontFaceRule)
}

function charactersOf(area: HTMLElement): readonly number[] {
  const fields = [...area.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea')]
  const texts = fields.map(({ value, placeholder }) => value + placeholder)
  return [...new Set([area.textContent, ...texts].join(''))].map(character => character.codePointAt(0)!)
}

/** "U+25-ff, U+4e00": a face without ranges holds every character. */
function holdsAny(ranges: string, characters: readonly number[]): boolean {
  if (!ranges) return true
  return ranges.split(',').some(range => {
    const [first, last = first] = range
      .trim()
      .slice(2)
      .split('-')
      .map(number => Number.parseInt(number, 16))
    return characters.some(character => character >= first! && character <= last!)
  })
}

const files = new Map<string, Promise<string>>()

async function withFile(rule: CSSFontFaceRule): Promise<string> {
  const [source = '', path = ''] = /url\("?([^")]+)"?\)/.exec(rule.cssText) ?? []
  const address = new URL(path, rule.parentStyleSheet?.href ?? document.baseURI).href
  let file = files.get(address)
  if (!file) {
    file = embedded(address)
    files.set(address, file)
    // Asked for again with the next picture.
    file.catch(() => files.delete(address))
  }
  return rule.cssText.replace(source, `url("${await file}")`)
}

/** Reads a file into an address that holds it whole: a picture can fetch nothing. */
export async function embedded(address: string, options?: RequestInit): Promise<string> {
  const answer = await fetch(address, options)
  if (!answer.ok) throw new Error(`${address} could not be read: ${answer.status}`)
  const content = await answer.blob()
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(content)
  })
}
