/** The models that the home page of the chat offers. */
import { Ability, HomeModelV2 } from '../../servers'
import { type IconAndColor, iconAndColors } from '../../ui'

const BUILT_IN = [
  { id: 'openai:gpt-3.5-turbo', name: 'Chat-3.5' },
  { id: 'openai:gpt-4', name: 'Chat-4' },
]

export function homeModels(): readonly HomeModelV2[] {
  const offered = Ability.homeModels()
  if (offered.length > 0) return offered
  return BUILT_IN.map(({ id, name }, index) =>
    HomeModelV2.fromJson({
      type: 'model',
      id,
      name,
      model_id: id,
      model_name: name,
      avatar_url: drawing(iconOf(index)),
    }),
  )
}

/** A fourth model begins anew with the first icon. */
export const iconOf = (index: number): IconAndColor => iconAndColors[index % iconAndColors.length]!

/** The model's icon in white on its colour. */
function drawing({ icon, color }: IconAndColor): string {
  const line = `<path d="${icon}" fill="none" stroke="white" stroke-width="1.8" stroke-linejoin="round"/>`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-6 -6 36 36"><path d="M-6-6h36v36H-6z" fill="${color}"/>${line}</svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
