/** What the AI server proposes: questions, prompts, pictures for avatars, tags for drawing prompts. */
import { RecordReader } from '../../base'
import { ChatExample, Prompt, PromptCategory } from '../records/chat'
import { aiServer } from '../server-client'
import { listIn, listOf } from './parsers'

/** Addresses of the preset avatars. */
export function avatars(): Promise<string[]> {
  const parse = (data: unknown) => new RecordReader(data, 'Answer').list('avatars', String)
  return aiServer.sendCachedGetRequest('/v1/images/avatar', parse)
}

export function drawPromptTags(): Promise<PromptCategory[]> {
  return aiServer.sendCachedGetRequest('/v1/examples/draw/prompt-tags', listIn('data', PromptCategory))
}

/** The questions proposed for all models. It waits for a page that belongs to none of them. */
export function examples(): Promise<ChatExample[]> {
  return aiServer.sendCachedGetRequest('/v1/examples', listOf(ChatExample))
}

/** The questions proposed for one model. */
export function example(modelId: string): Promise<ChatExample[]> {
  return aiServer.sendCachedGetRequest(`/v1/examples/${encodeURIComponent(modelId)}`, listOf(ChatExample))
}

export function exampleByTag(tag: string): Promise<ChatExample[]> {
  return aiServer.sendCachedGetRequest(`/v1/examples/tags/${tag}`, listOf(ChatExample))
}

/** Ready-made system prompts. */
export function prompts(): Promise<Prompt[]> {
  return aiServer.sendCachedGetRequest('/v1/prompts', listOf(Prompt))
}
