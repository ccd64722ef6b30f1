/** The models that the AI server offers, with questions to begin with. */
import type { AiServer } from '../ai-server'

const MODELS = [
  { id: 'openai:gpt-4o', name: 'GPT-4o', support_vision: true, support_search: true, is_default: true },
  { id: 'deepseek:deepseek-r1', name: 'DeepSeek R1', support_reasoning: true, is_new: true },
  { id: 'openai:DALL·E', name: 'DALL·E', is_image: true },
  { id: 'openai:gpt-3.5-turbo', name: 'GPT-3.5', disabled: true },
]

const HOME_MODELS = [
  { type: 'model', id: 'openai:gpt-4o', name: 'GPT-4o', support_vision: true },
  { type: 'model', id: 'deepseek:deepseek-r1', name: 'DeepSeek R1', support_reasoning: true },
  { type: 'room_gallery', id: '7', name: '诗人' },
]

const EXAMPLES = [
  { title: '写一首关于秋天的诗', content: '请写一首关于秋天的五言绝句' },
  { title: '解释一个成语', content: '「塞翁失马」是什么意思？' },
  { title: '列一份计划', content: '帮我列一份一周的读书计划' },
]

export function addRoutes(server: AiServer): void {
  // The defaults stand before the spread, so a model's own fields win: `is_image` is false for
  // GPT-4o, but DALL·E brings its own true. `is_chat` is worked out from the same field, where a
  // missing one counts as a chat model. The category is the text before the colon, "openai" for
  // "openai:gpt-4o".
  const offered = MODELS.map(model => ({
    category: model.id.split(':')[0],
    is_chat: !model.is_image,
    is_image: false,
    price_info: '{"input":1,"output":2,"request":0}',
    ...model,
  }))
  const models = server.kept<typeof offered>('models', offered)
  server.on('GET', '/v2/models', () => models)
  server.on('GET', '/v2/models/home-models/all', () => ({ data: HOME_MODELS }))
  server.on('GET', '/v2/models/home-models/:key', ({ params }) => {
    // The key holds a type and an id with a bar between: "model|openai:gpt-4o" gives "model" and
    // "openai:gpt-4o". Without a bar the id is empty.
    const [type, id = ''] = decodeURIComponent(params.key).split('|')
    const model = models.find(candidate => candidate.id === id)
    // An id that is not in the list still gets an answer: spreading undefined adds nothing, and
    // the name becomes what follows the last colon, "y" for "x:y".
    return { data: { ...model, type, id, name: model?.name ?? id.split(':').at(-1), model_id: id } }
  })
  server.on('GET', '/v1/examples', () => EXAMPLES)
  server.on('GET', '/v1/examples/:model', () => EXAMPLES)
  server.on('GET', '/v1/prompts', () => [{ title: '翻译', content: '把我写的话译成英文。' }])
  server.on('GET', '/v1/images/avatar', () => ({ avatars: [] }))
  server.on('GET', '/public/info/free-chat-counts', () => ({
    data: [{ model: 'gpt-4o', left_count: 3, max_count: 5 }],
  }))
}
