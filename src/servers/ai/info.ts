/** What the AI server publishes about itself and for everybody. */
import { HOUR, MINUTE, RecordReader } from '../../base'
import { device } from '../../platform'
import {
  Article,
  BackgroundImage,
  Capabilities,
  NotifyMessage,
  PromotionEvent,
  ShareInfo,
  VersionCheckResp,
} from '../records/info'
import { type OffsetPageData, readOffsetPageData } from '../records/paging'
import { aiServer, CLIENT_VERSION } from '../server-client'
import { listIn, nothing, recordIn } from './parsers'

/** `cache` false asks the server in any case. */
export function capabilities({ cache = true } = {}): Promise<Capabilities> {
  return aiServer.sendCachedGetRequest('/public/info/capabilities', Capabilities.fromJson, {
    forceRefresh: !cache,
  })
}

export function versionCheck(): Promise<VersionCheckResp> {
  const { operatingSystem: os, operatingSystemVersion: os_version } = device()
  return aiServer.sendCachedGetRequest('/public/info/version-check', VersionCheckResp.fromJson, {
    queryParameters: { version: CLIENT_VERSION, os, os_version },
    duration: 3 * HOUR,
  })
}

export function shareInfo(): Promise<ShareInfo> {
  return aiServer.sendCachedGetRequest('/public/share/info', ShareInfo.fromJson, { duration: 30 * MINUTE })
}

export function backgrounds(): Promise<BackgroundImage[]> {
  return aiServer.sendCachedGetRequest('/v1/images/background', listIn('preset', BackgroundImage))
}

export function article(id: number): Promise<Article> {
  return aiServer.sendCachedGetRequest(`/v1/articles/${id}`, recordIn('data', Article))
}

/** The notifications after the given one; 0 begins with the newest. */
export function notifications(startId: number): Promise<OffsetPageData<NotifyMessage>> {
  const parse = (data: unknown) => readOffsetPageData(data, NotifyMessage.fromJson)
  return aiServer.sendCachedGetRequest('/v1/notifications', parse, {
    queryParameters: { start_id: startId, per_page: 20 },
    forceRefresh: true,
  })
}

/** The promotion banners by the place where they are shown. */
export function notificationPromotionEvents(): Promise<ReadonlyMap<string, readonly PromotionEvent[]>> {
  return aiServer.sendCachedGetRequest('/v1/notifications/promotions', data => {
    const events = new Map<string, PromotionEvent[]>()
    new RecordReader(data, 'Promotions').list('data', (entry, name) => {
      const place = new RecordReader(entry, name).text('id')
      events.set(place, [...(events.get(place) ?? []), PromotionEvent.fromJson(entry, name)])
    })
    return events
  })
}

const LONGEST_DIAGNOSIS = 5000

/** Sends the end of a text that is too long. */
export function diagnosisUpload(text: string): Promise<void> {
  return aiServer.sendPostRequest('/v1/diagnosis/upload', nothing, { data: text.slice(-LONGEST_DIAGNOSIS) })
}
