/**
 * Web views before Chromium 111 cannot mix colours, and would leave out whatever has a mixed one: white letters then
 * stand on no ground. They get a plain colour instead.
 */
import type { Plugin } from 'vite'

const COLOUR = String.raw`var\([^)]*\)|[#\w]+`
const MIX = new RegExp(
  String.raw`color-mix\(in srgb, (${COLOUR})(?: (\d+)%| var\([^)]*\)), (${COLOUR})\)`,
  'g',
)
const MIXED = /([\w-]+:)([^:;{}]*color-mix\([^;{}]*);/g

export function addOlderColours(): Plugin {
  return {
    name: 'tamso-older-colours',
    enforce: 'pre',
    transform: (code, id) => (/^[^?]*\.css(?!\?url)/.test(id) ? withOlderColours(code) : undefined),
  }
}

const withOlderColours = (css: string): string =>
  css.replace(MIXED, (declaration, name: string, value: string) => {
    const plain = value.replace(MIX, (_, colour: string, share: string | undefined, other: string) => {
      if (Number(share ?? 100) >= 50) return colour
      // Little of a colour is a line or a shade, on a light ground as on a dark one.
      return other === 'transparent' ? `rgb(128 128 128 / ${share}%)` : other
    })
    if (plain.includes('color-mix')) throw new Error(`What is it in older web views? ${declaration}`)
    return `${declaration} @supports not (color: color-mix(in srgb, red, red)) { ${name}${plain}; }`
  })
