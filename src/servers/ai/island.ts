/** Orders for pictures and films, their tasks, the user's creations and the public gallery. */
import { HOUR, MINUTE, RecordReader } from '../../base'
import { type FormFields, requireNetwork } from '../http/transport'
import { QuotaEvaluated } from '../records/account'
import {
  AsyncTaskResp,
  CreativeGallery,
  CreativeGalleryItemResponse,
  CreativeIslandCapacity,
  CreativeIslandItemV2,
  CreativeItemInServer,
  ImageModel,
  ImageModelFilter,
  paramsOf,
} from '../records/island'
import { type PagedData, readPagedData } from '../records/paging'
import { aiServer } from '../server-client'
import { listIn, nothing, textIn } from './parsers'

/** Tells the price of an order without placing it. */
export async function creativeIslandCompletionsEvaluateV2(form: FormFields): Promise<QuotaEvaluated> {
  requireNetwork()
  return aiServer.sendPostRequest('/v2/creative-island/completions/evaluate', QuotaEvaluated.fromJson, form)
}

/** Orders a drawing and gives the id of its task, as the next two do. Each order costs credits. */
export function creativeIslandCompletionsAsyncV2(form: FormFields): Promise<string> {
  return order('completions', form)
}

export function creativeIslandArtisticTextCompletionsAsyncV2(form: FormFields): Promise<string> {
  return order('completions/artistic-text', form)
}

export type ImageEdit = 'upscale' | 'colorize' | 'image-to-video'

export function creativeIslandImageDirectEdit(edit: ImageEdit, form: FormFields): Promise<string> {
  return order(`completions/${edit}`, form)
}

export function asyncTaskStatus(taskId: string): Promise<AsyncTaskResp> {
  return aiServer.sendGetRequest(`/v1/tasks/${encodeURIComponent(taskId)}/status`, AsyncTaskResp.fromJson)
}

/** What can be chosen for a way of drawing. */
export function creativeIslandCapacity(mode: string, id: string): Promise<CreativeIslandCapacity> {
  return aiServer.sendCachedGetRequest('/v2/creative-island/capacity', CreativeIslandCapacity.fromJson, {
    queryParameters: { mode, id },
  })
}

export function imageModels(): Promise<ImageModel[]> {
  return aiServer.sendCachedGetRequest('/v2/creative-island/models', listIn('data', ImageModel))
}

export function imageModelFilters(): Promise<ImageModelFilter[]> {
  return aiServer.sendCachedGetRequest('/v2/creative-island/filters', listIn('data', ImageModelFilter))
}

export function creativeIslandItemsV2({ cache = true } = {}): Promise<CreativeIslandItemV2[]> {
  return aiServer.sendCachedGetRequest('/v2/creative/items', listIn('data', CreativeIslandItemV2), {
    forceRefresh: !cache,
  })
}

/** The user's creations, each with the name of its filter. */
export function creativeHistories(
  mode: string,
  { page, perPage }: { readonly page?: number; readonly perPage?: number } = {},
): Promise<PagedData<CreativeItemInServer>> {
  return aiServer.sendGetRequest('/v2/creative-island/histories', readHistories, {
    queryParameters: { mode, page, per_page: perPage },
    mustBeNew: true,
  })
}

function readHistories(data: unknown): PagedData<CreativeItemInServer> {
  const filters = new Map(
    // Without the filters' names, the creations are there all the same.
    new RecordReader(data, 'Creations').list(
      'filters',
      (entry, name) => {
        const filter = new RecordReader(entry, name)
        return [filter.integer('id'), filter.text('name')] as const
      },
      [],
    ),
  )
  return readPagedData(data, (entry, name) => {
    const item = CreativeItemInServer.fromJson(entry, name)
    return { ...item, filterName: filters.get(paramsOf(item).filter_id as number) ?? null }
  })
}

export function creativeHistoryItem(id: number, { cache = true } = {}): Promise<CreativeItemInServer> {
  return aiServer.sendCachedGetRequest(historyPath(id), CreativeItemInServer.fromJson, {
    duration: MINUTE,
    forceRefresh: !cache,
  })
}

export function shareCreativeHistoryToGallery(id: number): Promise<void> {
  return aiServer.sendPostRequest(`${historyPath(id)}/share`, nothing)
}

export function cancelShareCreativeHistoryToGallery(id: number): Promise<void> {
  return aiServer.sendDeleteRequest(`${historyPath(id)}/share`)
}

export function deleteCreativeHistoryItem(islandId: string, id: number): Promise<void> {
  const island = encodeURIComponent(islandId)
  return aiServer.sendDeleteRequest(`/v1/creative-island/items/${island}/histories/${id}`)
}

export function creativeUserGallery(mode: string, model?: string): Promise<CreativeItemInServer[]> {
  return aiServer.sendCachedGetRequest('/v1/creative-island/gallery', listIn('data', CreativeItemInServer), {
    queryParameters: { mode, model },
    duration: 30 * MINUTE,
    forceRefresh: true,
  })
}

/** A page of the public gallery. */
export function creativeGallery(page: number, { cache = true } = {}): Promise<PagedData<CreativeGallery>> {
  const parse = (data: unknown) => readPagedData(data, CreativeGallery.fromJson)
  return aiServer.sendCachedGetRequest('/v1/creatives/gallery', parse, {
    queryParameters: { page, per_page: 20 },
    duration: HOUR,
    forceRefresh: !cache,
  })
}

export function creativeGalleryItem(id: number, { cache = true } = {}): Promise<CreativeGalleryItemResponse> {
  return aiServer.sendCachedGetRequest(`/v1/creatives/gallery/${id}`, CreativeGalleryItemResponse.fromJson, {
    duration: 30 * MINUTE,
    forceRefresh: !cache,
  })
}

const historyPath = (id: number) => `/v2/creative-island/histories/${id}`

function order(path: string, form: FormFields): Promise<string> {
  return aiServer.sendPostRequest(`/v2/creative-island/${path}`, textIn('task_id'), form, { isOrder: true })
}
