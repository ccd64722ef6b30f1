/** The creative island: what can be drawn, orders with their tasks, the users' creations, and the public gallery. */
import { type Account, restOf } from '../accounts'
import type { AiServer } from '../ai-server'
import { drawPicture, FILM, type PictureSize } from '../drawn-pictures'
import { Answer, type Request } from '../stand-in'

/** How the next orders fare; a test may change it. */
export interface DrawingPlan {
  /** Their tasks end when they have been asked for so often. */
  reads: number
  /**
   * With "never", finish leaves the task alone, so it stays running even after LONGEST_TASK.
   */
  outcome: 'success' | 'failed' | 'never'
  /** Credits for each picture. */
  price: number
}

/**
 * The status is 1 from the order on, then 3 for success or 4 for failure, and finish takes
 * everything above 2 as final. The answer changes its form with it: null while running, a JSON
 * list of addresses after success, a plain message after failure.
 */
export interface Creation {
  id: number
  user_id: number
  island_id: string
  island_type: number
  island_title: string
  arguments: string
  prompt: string
  answer: string | null
  status: number
  shared: number
  show_beta_feature: boolean
  created_at: string
  updated_at: string
}

/**
 * A copy of the creation's fields at the time of publishing, so later changes to the creation
 * don't reach it. creative_history_id leads back to the creation and is how withdraw finds the
 * entry.
 */
export interface GalleryEntry {
  id: number
  user_id: number
  username: string
  creative_history_id: number
  creative_type: number
  creative_id: string
  meta: string
  prompt: string
  negative_prompt: string
  answer: string
  hot_value: number
  status: number
  preview_image: string
}

/**
 * Carries its own copy of the plan, taken when the order is made. reads is counted down here,
 * without touching the plan for the next orders.
 */
interface Task extends DrawingPlan {
  readonly creationId: number
  readonly startedAt: number
  readonly count: number
}

/** What the user does not wait for is finished all the same. */
const LONGEST_TASK = 30_000
/**
 * The size of ordered pictures. The status of a task reports it too, so it must match the
 * addresses that resultsOf makes.
 */
const PICTURE: PictureSize = { width: 512, height: 640 }

/**
 * addOrders takes this object once and holds on to it, so a change must be made to its fields;
 * another object in its place would go unnoticed.
 */
export const drawingPlan = (server: AiServer): DrawingPlan =>
  server.kept<DrawingPlan>('drawing-plan', { reads: 1, outcome: 'success', price: 10 })

/** The newest first. */
export const creationsOf = (server: AiServer): Creation[] => server.kept<Creation[]>('creations', [])

export const galleryOf = (server: AiServer): GalleryEntry[] => server.kept<GalleryEntry[]>('gallery', [])

/** The address of a picture on the image host, which serves it in several sizes. */
export function pictureAddress(server: AiServer, seed: number, { width, height } = PICTURE): string {
  // pictureOf takes this name apart again, so the two must change together.
  return `${server.address}/pictures/${seed}-${width}x${height}.png`
}

/** Something that a user has made earlier. */
export function addCreation(server: AiServer, userId: number, change: Partial<Creation> = {}): Creation {
  const creations = creationsOf(server)
  // One more than the highest id; the 0 makes the first id 1 on an empty list.
  const id = Math.max(0, ...creations.map(creation => creation.id)) + 1
  // Gives neighbours different heights between 360 and 720: id 1 has 7 % 5 = 2 and so 540, id 2
  // has 720, id 3 has 450.
  const size = { width: 480, height: 360 + ((id * 7) % 5) * 90 }
  const now = new Date().toISOString()
  // The change is spread last and wins over every default. An order uses this to set the answer to
  // null and the status to 1.
  const creation: Creation = {
    id,
    user_id: userId,
    island_id: 'text-to-image',
    island_type: 2,
    island_title: '文生图',
    arguments: '{}',
    prompt: `山水 ${id}`,
    answer: JSON.stringify([pictureAddress(server, id, size)]),
    status: 3,
    shared: 0,
    show_beta_feature: true,
    created_at: now,
    updated_at: now,
    ...change,
  }
  // Put in front, as the lists and pages rely on the newest being first.
  creations.unshift(creation)
  return creation
}

export function publish(
  server: AiServer,
  creation: Creation,
  username = `画友${creation.user_id}`,
): GalleryEntry {
  const gallery = galleryOf(server)
  // Marks the creation as well as adding the entry; withdraw undoes both.
  creation.shared = 1
  // The answer must be null or a JSON list, since the message of a failed creation can't be
  // parsed. Null or an empty list leaves no preview, and the entry gets an empty text.
  const [preview] = JSON.parse(creation.answer ?? '[]') as string[]
  // The 1000 makes entry ids start at 1001, apart from the ids of the first creations.
  const entry: GalleryEntry = {
    id: Math.max(1000, ...gallery.map(({ id }) => id)) + 1,
    user_id: creation.user_id,
    username,
    creative_history_id: creation.id,
    creative_type: 2,
    creative_id: creation.island_id,
    meta: creation.arguments,
    prompt: creation.prompt,
    negative_prompt: '',
    answer: creation.answer ?? '[]',
    hot_value: creation.id % 4,
    status: 1,
    preview_image: preview ?? '',
  }
  gallery.unshift(entry)
  return entry
}

export function addRoutes(server: AiServer): void {
  addOffers(server)
  addOrders(server)
  addCreations(server)
  addGallery(server)
  server.on('GET', '/pictures/:name', ({ params }) => pictureOf(params.name))
  // The service that draws the avatars of characters.
  server.on('GET', '/v1/images/random-avatar/:usage/:id/:size', ({ params }) =>
    pictureOf(`${params.id}-80x80.png`),
  )
}

/** "12-480x640.png-thumb": the number of the picture, its size, and the name of a smaller one. */
function pictureOf(name: string): Answer {
  // Every film address gets the same film, whatever its number.
  if (name.endsWith('.mp4')) return new Answer(200, FILM, { 'Content-Type': 'video/mp4' })
  // A name of another form doesn't match, and the defaults give picture 1 at 512x512. Without an
  // ending the style is an empty text.
  const [, seed = '1', width = '512', height = '512', style] =
    /^(\d+)-(\d+)x(\d+)\.png-?(\w*)$/.exec(name) ?? []
  // The ending sets the greatest width; none, or an unknown one, allows 1024.
  const widest = { avatar: 120, thumb: 480, thumb_500: 320 }[style ?? ''] ?? 1024
  // Never above 1, so small pictures aren't enlarged. "12-480x640.png-avatar" has 120 / 480 = 0.25
  // and becomes 120x160, while with "thumb" it keeps its size.
  const scale = Math.min(1, widest / Number(width))
  const size = { width: Math.round(Number(width) * scale), height: Math.round(Number(height) * scale) }
  return new Answer(200, drawPicture(Number(seed), size), {
    'Content-Type': 'image/png',
    'Cache-Control': 'max-age=3600',
  })
}

/** What can be ordered, and with which options. */
function addOffers(server: AiServer): void {
  const picture = (seed: number, width = 480, height = 240) => pictureAddress(server, seed, { width, height })
  // The position in KINDS is the seed of the picture. Medium items get a square one, the others
  // one twice as wide as high.
  server.on('GET', '/v2/creative/items', () => ({
    data: KINDS.map(([id, title, size, route_uri, tag], index) => ({
      id,
      title,
      title_color: 'FFFFFF',
      preview_image: size === 'medium' ? picture(index, 400, 400) : picture(index),
      route_uri,
      tag,
      note: `${title}：写下你的想法，或选择一张图片，AI 会为你完成创作。`,
      size,
    })),
  }))
  // The name serves as the id as well. Seeds start at 20, which keeps these pictures apart from
  // those of the kinds and filters, whose seeds start at 0.
  const styles = (names: readonly string[]) =>
    names.map((name, index) => ({ id: `${name}`, name, preview_image: picture(index + 20, 240, 240) }))
  server.on('GET', '/v2/creative-island/capacity', () => ({
    show_ai_rewrite: true,
    show_upscale_by: true,
    show_negative_text: true,
    show_style: true,
    show_seed: true,
    show_image_count: true,
    show_prompt_for_image2image: true,
    show_image_strength: true,
    allow_ratios: ['1:1', '4:3', '3:4', '16:9', '9:16'],
    allow_upscale_by: ['x2', 'x4'],
    vendor_models: MODELS.map(({ model_id, model_name, vendor }) => ({
      id: model_id,
      name: model_name,
      vendor,
      upscale: vendor === 'stabilityai',
    })),
    filters: FILTERS.map((name, index) => ({ id: index + 1, name, preview_image: picture(index, 240, 240) })),
    artistic_styles: styles(['水墨', '春日', '雪山', '街市']),
    artistic_text_styles: styles(['金石', '花卉', '云海']),
    artistic_text_fonts: styles(['楷体', '隶书']),
  }))
  server.on('GET', '/v2/creative-island/models', () => ({ data: MODELS }))
  // Here a filter stands for a model and has its id, unlike the filters of the capacity, which
  // come from FILTERS.
  server.on('GET', '/v2/creative-island/filters', () => ({
    data: MODELS.map(({ id, model_id, model_name }) => ({
      id,
      name: `${model_name}风格`,
      model_id,
      preview_image: picture(id, 240, 240),
    })),
  }))
  // The list is sent bare, without data around it, and is the same for every tag. The second
  // example has no content, so a client meets that case too.
  server.on('GET', '/v1/examples/tags/:tag', () => [
    { title: '山中小屋', content: '山中小屋，晨雾，远处的雪峰，水彩' },
    { title: '江上渔船', content: null },
  ])
  // The groups are nested: the outer one has only children, the inner ones have only tags.
  server.on('GET', '/v1/examples/draw/prompt-tags', () => ({
    data: [
      {
        name: '画面',
        children: [
          { name: '光线', children: [], tags: ['晨光', '黄昏', '月光'].map(name => ({ name, value: name })) },
          { name: '笔法', children: [], tags: ['水墨', '油画'].map(name => ({ name, value: name })) },
        ],
        tags: [],
      },
    ],
  }))
}

/**
 * Each row holds id, title, size, route and tag, in the order in which addOffers takes it apart.
 * The ids are also the kinds that an order is matched against for its title.
 */
const KINDS = [
  ['text-to-image', '文生图', 'large', '/creative-draw/create?mode=text-to-image&id=text-to-image', '推荐'],
  ['image-to-image', '图生图', 'medium', '/creative-draw/create?mode=image-to-image&id=image-to-image', ''],
  ['image-to-video', '图生视频', 'medium', '/creative-draw/create-video', '新'],
  ['image-upscale', '高清修复', 'small', '/creative-draw/create-upscale', ''],
  ['image-colorize', '旧照上色', 'small', '/creative-draw/create-colorize', ''],
  ['artistic-qr', '艺术二维码', 'small', '/creative-draw/artistic-text?type=qr&id=artistic-qr', ''],
  ['artistic-wordart', '艺术字', 'small', '/creative-draw/artistic-wordart?id=artistic-wordart', ''],
] as const

const MODELS = [
  { id: 1, model_id: 'model-1', model_name: '山水', vendor: 'stabilityai', real_model: 'landscape' },
  { id: 2, model_id: 'model-2', model_name: '人物', vendor: 'openai', real_model: 'portrait' },
  { id: 3, model_id: 'model-3', model_name: '花鸟工笔', vendor: 'leapai', real_model: 'flowers' },
]

/**
 * A filter's id is its position plus one, both in the capacity and in the histories, so a new name
 * belongs at the end.
 */
const FILTERS = ['水墨', '油画', '动漫', '摄影']

function addOrders(server: AiServer): void {
  const plan = drawingPlan(server)
  const tasks = server.kept<Record<string, Task>>('drawing-tasks', {})
  // The count may come as text: "3" at a price of 10 makes 30. Without a count it is one picture.
  // The estimate and the order both use this, so they agree while the plan's price stays the same.
  const priceOf = ({ body }: Request) =>
    plan.price * Number((body as { image_count?: string }).image_count ?? 1)

  // Only compares the cost with what is left; nothing is charged.
  server.onUser('POST', '/v2/creative-island/completions/evaluate', (account, request) => {
    const cost = priceOf(request)
    return { cost, enough: restOf(account) >= cost, wait_duration: 30 }
  })
  // Charges, adds a creation that is still empty, and files a task that points to it. The answer
  // is filled in later by finish, when somebody asks for the task or the histories.
  const order = (account: Account, request: Request) => {
    // The route without a kind in its path orders a picture from text.
    const kind = request.params.kind ?? 'text-to-image'
    if (!server.accounts.charge(account, priceOf(request), kind))
      return new Answer(402, { error: '积分不足' })
    const fields = request.body as Record<string, string>
    // The title comes from the first kind whose id contains the ordered one, so a part of an id is
    // enough.
    const creation = addCreation(server, account.id, {
      island_id: kind,
      island_type: kind === 'image-to-video' ? 3 : 2,
      island_title: KINDS.find(([id]) => id.includes(kind))?.[1] ?? '艺术字',
      arguments: JSON.stringify(fields),
      prompt: fields.prompt ?? '',
      answer: null,
      status: 1,
    })
    const id = `task-${creation.id}`
    const count = Number(fields.image_count ?? 1)
    // The spread copies the plan as it is now, so a test can change it for the next order without
    // disturbing this one.
    tasks[id] = { ...plan, creationId: creation.id, startedAt: Date.now(), count }
    return { task_id: id }
  }
  server.onUser('POST', '/v2/creative-island/completions', order)
  server.onUser('POST', '/v2/creative-island/completions/:kind', order)

  server.onUser('GET', '/v1/tasks/:id/status', (_account, { params }) => {
    const task = tasks[params.id]
    if (!task) return new Answer(404, { error: 'no such task' })
    // Counted before finish looks at it: with reads at 1 the first request already finds the task
    // done, with 3 the first two say running and the third has the result.
    task.reads -= 1
    finish(server, task)
    const creation = creationsOf(server).find(({ id }) => id === task.creationId)
    // After a failure the answer holds the message and not a list, so it must not reach the
    // JSON.parse below.
    if (creation?.status === 4) return { status: 'failed', errors: [creation.answer] }
    if (creation?.status !== 3) return { status: 'running' }
    return { status: 'success', resources: JSON.parse(creation.answer ?? '[]'), ...PICTURE }
  })
  server.onUser('GET', '/v2/creative-island/histories', ({ id }, { query }) => {
    // Brings overdue tasks to their end before the list is made. It doesn't count as a read, so
    // looking at the histories doesn't use up the plan.
    for (const task of Object.values(tasks)) finish(server, task)
    const own = creationsOf(server).filter(creation => creation.user_id === id)
    return { ...pageOf(own, query), filters: FILTERS.map((name, index) => ({ id: index + 1, name })) }
  })
}

/**
 * Settles the creation of a task if its time has come. It may be called any number of times: once
 * the status is above 2, nothing changes any more.
 */
function finish(server: AiServer, task: Task): void {
  const { creationId, reads, outcome, startedAt, count } = task
  const creation = creationsOf(server).find(({ id }) => id === creationId)
  // The creation may have been deleted while its task remained.
  if (!creation || creation.status > 2 || outcome === 'never') return
  // Either is enough to go on: the reads are used up, or 30 seconds have passed since the order.
  if (reads > 0 && Date.now() - startedAt < LONGEST_TASK) return
  creation.status = outcome === 'failed' ? 4 : 3
  creation.answer =
    outcome === 'failed' ? '图片内容不符合要求' : JSON.stringify(resultsOf(server, creation, count))
}

/**
 * A video is a single file, whatever the count. Pictures take the following seeds: creation 5 with
 * a count of 3 gets 5, 6 and 7.
 */
function resultsOf(server: AiServer, { id, island_type }: Creation, count: number): string[] {
  if (island_type === 3) return [`${server.address}/pictures/${id}.mp4`]
  return Array.from({ length: count }, (_, index) => pictureAddress(server, id + index))
}

/**
 * Pages count from 1. With 45 entries and 20 per page, last_page is 3 and page 3 is slice(40, 60)
 * with 5 entries. A page beyond the end is empty, and an empty list has last_page 0.
 */
function pageOf<T>(list: readonly T[], query: URLSearchParams) {
  const page = Number(query.get('page') ?? 1)
  const per_page = Number(query.get('per_page') ?? 20)
  const data = list.slice((page - 1) * per_page, page * per_page)
  return { page, per_page, total: list.length, last_page: Math.ceil(list.length / per_page), data }
}

function addCreations(server: AiServer): void {
  // The same array that addCreation and finish use, so entries must be removed in place.
  const creations = creationsOf(server)
  const history = '/v2/creative-island/histories/:id'
  const found = (request: Request) => creations.find(({ id }) => id === Number(request.params.id))
  const missing = new Answer(404, { error: '作品不存在' })

  server.onUser('GET', history, (_account, request) => found(request) ?? missing)
  server.onUser('DELETE', '/v1/creative-island/items/:island/histories/:id', ({ id }, request) => {
    const creation = found(request)
    // One test for two cases: an unknown creation gives undefined, which differs from every user
    // id, and another user's creation has a different one. Both look missing.
    if (creation?.user_id !== id) return missing
    creations.splice(creations.indexOf(creation), 1)
    return {}
  })
  server.onUser('POST', `${history}/share`, (_account, request) => {
    const creation = found(request)
    if (!creation) return missing
    publish(server, creation)
    return {}
  })
  // Undoes publish: clears the mark on the creation and removes its entry from the gallery. Taking
  // back one's own work and forbidding it as an admin share it. A creation that was never
  // published passes through without an error.
  const withdraw = (request: Request) => {
    const creation = found(request)
    if (!creation) return missing
    creation.shared = 0
    const gallery = galleryOf(server)
    const index = gallery.findIndex(entry => entry.creative_history_id === creation.id)
    // A creation without an entry gives -1, with which splice would remove the last entry of the
    // gallery.
    if (index >= 0) gallery.splice(index, 1)
    return {}
  }
  server.onUser('DELETE', `${history}/share`, (_account, request) => withdraw(request))
  server.onUser('PUT', '/v1/admin/creative-island/histories/:id/forbid', (_account, request) =>
    withdraw(request),
  )
  // The mode "all" shows the creations of every user, any other value or none just one's own. The
  // filter comes before the cut, so the 40 are the newest of those wanted.
  server.onUser('GET', '/v1/creative-island/gallery', (account, { query }) => ({
    data: creations
      .filter(({ user_id }) => query.get('mode') === 'all' || user_id === account.id)
      .slice(0, 40)
      .map(creation => ({ ...creation, island_name: creation.island_title })),
  }))
}

function addGallery(server: AiServer): void {
  const gallery = galleryOf(server)
  server.on('GET', '/v1/creatives/gallery', ({ query }) => pageOf(gallery, query))
  server.on('GET', '/v1/creatives/gallery/:id', request => {
    const entry = gallery.find(({ id }) => id === Number(request.params.id))
    if (!entry) return new Answer(404, { error: '作品不存在' })
    // The route is open to requests without an account, so the account is looked up here; whoever
    // has one counts as internal.
    return { data: entry, is_internal_user: server.accountOf(request) !== undefined }
  })
}
