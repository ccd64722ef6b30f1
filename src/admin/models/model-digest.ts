/** What a row of the models list says of prices, context and tag, before the description. */
import type { AdminModel } from '../../servers'

export function buildModelDescription({ meta, description }: AdminModel, unit: string): string {
  const { inputPrice = 0, outputPrice = 0, perReqPrice = 0, maxContext, tag } = meta ?? {}
  let digest = ''
  if (Math.max(inputPrice, outputPrice, perReqPrice) >= 1) {
    digest = '💰 '
    if (inputPrice === outputPrice && inputPrice >= 1) digest += `IO${unit}${inputPrice} `
    else if (inputPrice >= 1 || outputPrice >= 1) digest += `I${unit}${inputPrice} O${unit}${outputPrice} `
    if (perReqPrice > 0) digest += `R${unit}${perReqPrice}`
  }
  if (maxContext && maxContext > 0) digest += `${digest && '，'}🎞️ ${maxContext} Tokens`
  if (tag) digest += ` | ${tag}`
  return `${digest && `${digest}\n`}${description ?? ''}`
}
