/** What is sent to a model, and the examples and prompts that the AI server proposes. */
import { decodeJson, field, logger, type RecordOf, type RecordType, recordType } from '../../base'

/** One message of the context that a model is given. */
export interface ChatMessage {
  readonly role: 'system' | 'user' | 'assistant'
  readonly content: string
  /** Addresses of pictures. */
  readonly images?: readonly string[]
  /** JSON that describes an attached file. */
  readonly file?: string
}

export function chatMessageToJson({
  role,
  content,
  images = [],
  file,
}: ChatMessage): Record<string, unknown> {
  // A message of text alone keeps the short form; an empty list of pictures counts as none.
  if (file === undefined && images.length === 0) return { role, content }
  const parts: Record<string, unknown>[] = images.map(url => ({ type: 'image_url', image_url: { url } }))
  const attached = file === undefined ? undefined : decodeFile(file)
  // The file goes before the pictures and the text comes last: a file and two pictures give file,
  // image_url, image_url, text. If the file cannot be read, the other parts are still sent.
  if (attached !== undefined) parts.unshift({ type: 'file', file: attached })
  return { role, content, multipart_content: [...parts, { type: 'text', text: content }] }
}

function decodeFile(file: string): unknown {
  try {
    return decodeJson(file)
  } catch (error) {
    logger.warn('An attached file is left out: its description is not JSON', error)
    return undefined
  }
}

/**
 * `tags` is an empty list after reading, whatever the server sends.
 */
export const ChatExample = recordType('ChatExample', {
  title: field.text('title'),
  content: field.text('content', null),
  models: field.texts('models', []),
  tags: field.readBy(field.texts('tags'), () => []),
})
export type ChatExample = RecordOf<typeof ChatExample>

export const Prompt = recordType('Prompt', {
  title: field.text('title'),
  content: field.text('content'),
})
export type Prompt = RecordOf<typeof Prompt>

export const PromptTag = recordType('PromptTag', {
  name: field.text('name'),
  value: field.text('value'),
})
export type PromptTag = RecordOf<typeof PromptTag>

/**
 * Written out by hand because the type contains itself and so cannot be inferred from its own
 * record.
 */
export interface PromptCategory {
  readonly name: string
  readonly children: readonly PromptCategory[]
  readonly tags: readonly PromptTag[]
}

/**
 * Looks `PromptCategory` up only when a child is read or written. Naming the constant directly in
 * its own definition would use it before it has a value.
 */
const childCategory: RecordType<PromptCategory> = {
  fromJson: (source, name) => PromptCategory.fromJson(source, name),
  toJson: category => PromptCategory.toJson(category),
}

/**
 * A category without "children" gets an empty list, which ends the recursion. The stated type
 * spares the compiler a circular inference.
 */
export const PromptCategory: RecordType<PromptCategory> = recordType('PromptCategory', {
  name: field.text('name'),
  children: field.list('children', childCategory, []),
  tags: field.list('tags', PromptTag, []),
})

export const TranslateText = recordType('TranslateText', {
  result: field.text('result', null),
  speakUrl: field.text('speak_url', null),
})
export type TranslateText = RecordOf<typeof TranslateText>
