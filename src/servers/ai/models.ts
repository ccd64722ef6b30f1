/** The models that the AI server offers, and those that the user has on the start page. */
import { HomeModelV2, ServerModel } from '../records/models'
import { aiServer } from '../server-client'
import { listIn, listOf, recordIn } from './parsers'

export function models({ cache = true } = {}): Promise<ServerModel[]> {
  return aiServer.sendCachedGetRequest('/v2/models', listOf(ServerModel), { forceRefresh: !cache })
}

/** All that may stand on the start page. */
export function customHomeModelsV2(): Promise<HomeModelV2[]> {
  return aiServer.sendCachedGetRequest('/v2/models/home-models/all', listIn('data', HomeModelV2), {
    forceRefresh: true,
  })
}

/** The key is that of `uniqueKey`. */
export function customHomeModelsItemV2(key: string): Promise<HomeModelV2> {
  const path = `/v2/models/home-models/${encodeURIComponent(key)}`
  return aiServer.sendCachedGetRequest(path, recordIn('data', HomeModelV2))
}
