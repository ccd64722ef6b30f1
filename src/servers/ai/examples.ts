/** What the AI server proposes: pictures for avatars, tags for drawing prompts. */
import { RecordReader } from '../../base'
import { PromptCategory } from '../records/chat'
import { aiServer } from '../server-client'
import { listIn } from './parsers'

/** Addresses of the preset avatars. */
export function avatars(): Promise<string[]> {
  const parse = (data: unknown) => new RecordReader(data, 'Answer').list('avatars', String)
  return aiServer.sendCachedGetRequest('/v1/images/avatar', parse)
}

export function drawPromptTags(): Promise<PromptCategory[]> {
  return aiServer.sendCachedGetRequest('/v1/examples/draw/prompt-tags', listIn('data', PromptCategory))
}
