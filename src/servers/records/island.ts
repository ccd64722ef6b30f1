/** Drawing on the AI server: what can be ordered, the tasks, the user's creations and the public gallery. */
import {
  configuration,
  decodeJson,
  encodeJson,
  field,
  type JsonRecord,
  logger,
  type RecordOf,
  recordEntry,
  recordType,
} from '../../base'

export const CreativeIslandCompletionAsyncResp = recordType('CreativeIslandCompletionAsyncResp', {
  taskId: field.text('task_id'),
})
export type CreativeIslandCompletionAsyncResp = RecordOf<typeof CreativeIslandCompletionAsyncResp>

export const AsyncTaskResp = recordType('AsyncTaskResp', {
  /** "success", "failed", or any other text while the task runs. */
  status: field.text('status'),
  errors: field.texts('errors', null),
  /** Addresses of the pictures or the film. */
  resources: field.texts('resources', null),
  originImage: field.text('origin_image', null),
  width: field.integer('width', null),
  height: field.integer('height', null),
})
export type AsyncTaskResp = RecordOf<typeof AsyncTaskResp>

export const CreativeIslandVendorModel = recordType('CreativeIslandVendorModel', {
  id: field.text('id'),
  name: field.text('name'),
  vendor: field.text('vendor', null),
  upscale: field.truth('upscale', false),
  showStyle: field.truth('show_style', false),
  showImageStrength: field.truth('show_image_strength', false),
  introUrl: field.text('intro_url', null),
})
export type CreativeIslandVendorModel = RecordOf<typeof CreativeIslandVendorModel>

export const CreativeIslandImageFilter = recordType('CreativeIslandImageFilter', {
  id: field.integer('id'),
  name: field.text('name'),
  description: field.text('description', null),
  previewImage: field.text('preview_image'),
})
export type CreativeIslandImageFilter = RecordOf<typeof CreativeIslandImageFilter>

/** A style, or a font. */
export const CreativeIslandArtisticStyle = recordType('CreativeIslandArtisticStyle', {
  id: field.text('id'),
  name: field.text('name'),
  previewImage: field.text('preview_image', null),
})
export type CreativeIslandArtisticStyle = RecordOf<typeof CreativeIslandArtisticStyle>

/** What a way of drawing lets the user choose. */
export const CreativeIslandCapacity = recordType('CreativeIslandCapacity', {
  showAiRewrite: field.truth('show_ai_rewrite', false),
  showUpscaleBy: field.truth('show_upscale_by', false),
  showNegativeText: field.truth('show_negative_text', false),
  showStyle: field.truth('show_style', false),
  showSeed: field.truth('show_seed', false),
  showImageCount: field.truth('show_image_count', false),
  showPromptForImage2image: field.truth('show_prompt_for_image2image', false),
  allowRatios: field.texts('allow_ratios'),
  vendorModels: field.list('vendor_models', CreativeIslandVendorModel, []),
  allowUpscaleBy: field.texts('allow_upscale_by'),
  showImageStrength: field.truth('show_image_strength', false),
  filters: field.list('filters', CreativeIslandImageFilter, []),
  artisticStyles: field.list('artistic_styles', CreativeIslandArtisticStyle, []),
  artisticTextStyles: field.list('artistic_text_styles', CreativeIslandArtisticStyle, []),
  artisticTextFonts: field.list('artistic_text_fonts', CreativeIslandArtisticStyle, []),
})
export type CreativeIslandCapacity = RecordOf<typeof CreativeIslandCapacity>

export const ImageModel = recordType('ImageModel', {
  id: field.integer('id'),
  modelId: field.text('model_id'),
  modelName: field.text('model_name'),
  vendor: field.text('vendor'),
  realModel: field.text('real_model', null),
  status: field.integer('status', null),
})
export type ImageModel = RecordOf<typeof ImageModel>

export const ImageModelFilter = recordType('ImageModelFilter', {
  id: field.integer('id'),
  name: field.text('name'),
  modelId: field.text('model_id'),
  previewImage: field.text('preview_image', null),
  status: field.integer('status', null),
  /** Any JSON, kept as its text. */
  meta: field.readBy(field.text('meta', '{}'), reader => encodeJson(reader.raw('meta') ?? {})),
})
export type ImageModelFilter = RecordOf<typeof ImageModelFilter>

/** A way of drawing, as the drawing list shows it. */
export const CreativeIslandItemV2 = recordType('CreativeIslandItemV2', {
  id: field.text('id'),
  title: field.text('title'),
  titleColor: field.text('title_color'),
  previewImage: field.text('preview_image'),
  /** The screen that it opens. */
  routeUri: field.text('route_uri'),
  tag: field.text('tag', ''),
  note: field.text('note', null),
  size: field.text('size', 'large'),
})
export type CreativeIslandItemV2 = RecordOf<typeof CreativeIslandItemV2>

export const CreativeItemArguments = recordType('CreativeItemArguments', {
  width: field.integer('width', null),
  height: field.integer('height', null),
  steps: field.integer('steps', null),
  imageCount: field.integer('image_count', 1),
  /** The reference picture. */
  image: field.text('image', null),
  wordCount: field.integer('word_count', null),
  negativePrompt: field.text('negative_prompt', null),
  /** As the model was given them. */
  realPrompt: field.text('real_prompt', null),
  realNegativePrompt: field.text('real_negative_prompt', null),
  modelName: field.text('model_name', null),
  seed: field.integer('seed', null),
  filterName: field.text('filter_name', null),
})
export type CreativeItemArguments = RecordOf<typeof CreativeItemArguments>

/** A creation of the user: its order, its state and its result. */
export const CreativeItemInServer = recordType('CreativeItemInServer', {
  id: field.integer('id'),
  userId: field.integer('user_id', null),
  /** The way of drawing that made it. */
  islandId: field.text('island_id'),
  /** 3 is a film; 2 and 5 upwards are pictures. */
  islandType: field.integer('island_type', null),
  islandName: field.text('island_name', null),
  islandTitle: field.text('island_title', null),
  vendor: field.text('vendor', null),
  /** A JSON object. */
  arguments: field.text('arguments', null),
  prompt: field.text('prompt', null),
  /** A JSON list of addresses; of a failed creation the error. */
  answer: field.text('answer', null),
  quotaUsed: field.integer('quota_used', null),
  /** 3 is done, 4 has failed. */
  status: field.integer('status', null),
  shared: field.integer('shared', null),
  showBetaFeature: field.truth('show_beta_feature', false),
  createdAt: field.instant('created_at'),
  updatedAt: field.instant('updated_at'),
  /** The server names the filters once for a whole page of creations. */
  filterName: field.readOnly(field.readBy<string | null>(field.text('filter_name', null), () => null)),
})
export type CreativeItemInServer = RecordOf<typeof CreativeItemInServer>

/** The arguments of the order. Unreadable ones count as none: they must not hide the other creations. */
export function paramsOf(item: Pick<CreativeItemInServer, 'id' | 'arguments'>): JsonRecord {
  return readObject(item.arguments, `Creation ${item.id}`)
}

export function creativeItemArguments(
  item: Pick<CreativeItemInServer, 'id' | 'arguments'>,
): CreativeItemArguments {
  const withoutArguments = { width: 512, height: 512, steps: 1 }
  if (item.arguments === null) return CreativeItemArguments.fromJson(withoutArguments)
  try {
    return CreativeItemArguments.fromJson(paramsOf(item))
  } catch (error) {
    logger.warn(`The arguments of creation ${item.id} cannot be read`, error)
    return CreativeItemArguments.fromJson(withoutArguments)
  }
}

/** Addresses of the results; none for a creation that is not done. */
export function imagesOf(item: Pick<CreativeItemInServer, 'islandType' | 'answer' | 'status'>): string[] {
  const { islandType, answer, status } = item
  const hasImages = islandType !== null && ([2, 3].includes(islandType) || islandType >= 5)
  return hasImages && status === 3 ? readAddresses(answer) : []
}

export function originalImage(item: Pick<CreativeItemInServer, 'id' | 'arguments'>): string | undefined {
  const { image } = paramsOf(item)
  return typeof image === 'string' ? image : undefined
}

/** What the user tells the operator about a failed creation. */
export function errorCode({ id }: Pick<CreativeItemInServer, 'id'>): string {
  return `E${String(id).padStart(9, '0')}`
}

/** A signed address has a query behind its name. */
export const isFilm = (address: string): boolean => /\.mp4($|\?)/i.test(address)

export interface Cover {
  /** Empty for a film whose source is not known. */
  readonly address: string
  readonly isFilm: boolean
}

/** The picture that stands for a finished creation: its first one or, for a film, the one that it was made from. */
export function coverOf(item: CreativeItemInServer): Cover | undefined {
  const [first] = imagesOf(item)
  if (first === undefined) return undefined
  return item.islandType === 3 || isFilm(first)
    ? { address: originalImage(item) ?? '', isFilm: true }
    : { address: first, isFilm: false }
}

/** The cover in a small size; empty when there is none. */
export function firstImagePreview(item: CreativeItemInServer): string {
  const { address: cover = '' } = coverOf(item) ?? {}
  const [address] = cover.split('?', 1)
  const isOurs = cover.startsWith(configuration().imageHost) && /\.(jpe?g|png|webp|gif)$/i.test(address)
  return isOurs ? `${address}-avatar` : cover
}

/** An entry of the public gallery. */
export const CreativeGallery = recordType('CreativeGallery', {
  id: field.integer('id'),
  userId: field.integer('user_id', null),
  username: field.text('username', null),
  /** The creation that was shared. */
  creativeHistoryId: field.integer('creative_history_id', null),
  /** 2 is a picture. */
  creativeType: field.integer('creative_type'),
  /** The way of drawing that made it. */
  creativeId: field.text('creative_id', 'text-to-image'),
  /** The order's details, a JSON object. */
  meta: field.text('meta', null),
  prompt: field.text('prompt', null),
  negativePrompt: field.text('negative_prompt', null),
  /** A JSON list of addresses. */
  answer: field.text('answer', null),
  refCount: field.integer('ref_count', 0),
  starLevel: field.integer('star_level', 0),
  hotValue: field.integer('hot_value', 0),
  status: field.integer('status', 0),
  previewImage: field.text('preview_image', null),
  createdAt: field.instant('created_at', null),
  updatedAt: field.instant('updated_at', null),
})
export type CreativeGallery = RecordOf<typeof CreativeGallery>

export function metaMapOf({ id, meta }: Pick<CreativeGallery, 'id' | 'meta'>): JsonRecord {
  return readObject(meta, `Gallery entry ${id}`)
}

export function galleryImagesOf({ creativeType, answer }: Pick<CreativeGallery, 'creativeType' | 'answer'>) {
  return creativeType === 2 ? readAddresses(answer) : []
}

/** The cover of an entry. */
export function galleryPreview(entry: CreativeGallery): string {
  return entry.previewImage || (galleryImagesOf(entry)[0] ?? '')
}

export const CreativeGalleryItemResponse = recordType('CreativeGalleryItemResponse', {
  data: field.record('data', CreativeGallery),
  isInternalUser: field.truth('is_internal_user', false),
})
export type CreativeGalleryItemResponse = RecordOf<typeof CreativeGalleryItemResponse>

/** The result of a task that the user has just ordered. */
export interface IslandResult {
  readonly resources: readonly string[]
  readonly arguments: JsonRecord
}

/** The pictures as Markdown. It waits for a conversation that takes drawings up. */
export function islandResultText({ resources }: Pick<IslandResult, 'resources'>): string {
  return resources.map(address => `![image](${address})`).join('\n\n')
}

function readObject(text: string | null, name: string): JsonRecord {
  if (!text) return {}
  try {
    return recordEntry(decodeJson(text), name)
  } catch (error) {
    logger.warn(`${name}: its details are not a JSON object and count as none`, error)
    return {}
  }
}

function readAddresses(answer: string | null): string[] {
  if (!answer) return []
  try {
    const addresses = decodeJson(answer)
    return Array.isArray(addresses) ? addresses.map(String) : []
  } catch (error) {
    logger.warn('A list of results is not JSON and counts as empty', error)
    return []
  }
}
