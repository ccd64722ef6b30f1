/** What a form takes over from an entry of the public gallery, to draw the same once more. */
import {
  type CreativeGallery,
  type CreativeIslandCapacity,
  type CreativeIslandImageFilter,
  type CreativeIslandVendorModel,
  metaMapOf,
} from '../../servers'

export interface GalleryCopy {
  prompt?: string
  negativePrompt?: string
  model?: CreativeIslandVendorModel
  ratio?: string
  filter?: CreativeIslandImageFilter
  aiRewrite: boolean
}

/** Only what the entry tells; models and styles only when they are still offered. */
export function copyOf(
  entry: CreativeGallery,
  { vendorModels, filters }: Pick<CreativeIslandCapacity, 'vendorModels' | 'filters'>,
): GalleryCopy {
  const meta = metaMapOf(entry)
  const said = (key: string) => (typeof meta[key] === 'string' && meta[key] !== '' ? meta[key] : undefined)
  const modelId = meta.model_id
  const found = {
    // What the model was given in the end goes before what the user wrote.
    prompt: said('real_prompt') ?? (entry.prompt || undefined),
    negativePrompt:
      said('real_negative_prompt') ?? said('negative_prompt') ?? (entry.negativePrompt || undefined),
    model: vendorModels.find(({ id }) => id === modelId || id === `model-${modelId}`),
    ratio: said('image_ratio'),
    filter: filters.find(({ id }) => id > 0 && id === meta.filter_id),
  }
  const present = Object.entries(found).filter(([, value]) => value !== undefined)
  return {
    ...Object.fromEntries(present),
    aiRewrite: said('real_prompt') === undefined && meta.ai_rewrite === true,
  }
}
