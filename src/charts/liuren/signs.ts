/** Stems, branches and generals in the colours of their elements, where the user wants them. */
import { GENERAL_PHASES, GENERALS, PHASES } from '../../engines/liuren'
import { type Run, sign } from '../frame'

/** A stem or branch; without element colours it has the other colour, or none. */
export const colored = (text: string, isColored: boolean, otherwise?: Run['color']): Run =>
  isColored ? sign(text) : { text, color: otherwise }

export const general = (name: string, isColored: boolean): Run => ({
  text: name,
  color: isColored ? PHASES[GENERAL_PHASES[GENERALS.indexOf(name)]] : undefined,
})

/** A hidden stem; 〇 for a void branch is pale in any case. */
export const hiddenStem = (text: string, isColored: boolean): Run =>
  isColored && text !== '〇' ? sign(text) : { text, color: 'label' }

export const bold = (run: Run): Run => ({ ...run, isBold: true })
