/** What the AI server tells everybody: its switches, the newest version, notices and articles. */
import type { AiServer } from '../ai-server'
import { Answer } from '../stand-in'

/** Pictures to lie behind the pages, by their colours. */
const GROUNDS = [
  ['#f6d365', '#fda085'],
  ['#a1c4fd', '#c2e9fb'],
  ['#134e5e', '#71b280'],
] as const

export function addRoutes(server: AiServer): void {
  // Read anew for each request, so a test can change the capabilities while the server runs.
  server.on('GET', '/public/info/capabilities', () => server.capabilities)
  server.on('GET', '/public/info/version-check', () => ({
    has_update: false,
    server_version: '2.0.0',
    url: 'https://www.tamso.example/',
    message: '当前已是最新版本',
  }))
  server.on('GET', '/public/share/info', () => ({
    qr_code: 'https://www.tamso.example/qr.png',
    message: '分享给朋友',
  }))
  server.on('GET', '/v1/images/background', () => ({
    preset: GROUNDS.map((_, index) => {
      // The number in the name is the position in GROUNDS, which the route for the grounds reads
      // back.
      const url = `${server.address}/grounds/${index}.svg`
      return { url, preview: url }
    }),
  }))
  server.on('GET', '/grounds/:name', ({ params }) => {
    // parseInt stops at the dot: "1.svg" gives 1, the second pair of colours. Only the names
    // handed out by the list of backgrounds have a pair, which is what the exclamation mark takes
    // for granted.
    const [from, to] = GROUNDS[Number.parseInt(params.name, 10)]!
    // The gradient runs from the top left to the bottom right corner, because x2 and y2 are 1 and
    // the start is 0 by default.
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="390" height="844">
      <linearGradient id="a" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>
      <path fill="url(#a)" d="M0 0h390v844H0z"/><circle cx="280" cy="260" r="90" fill="#fff" opacity=".4"/></svg>`
    return new Answer(200, Buffer.from(picture), { 'Content-Type': 'image/svg+xml' })
  })
  server.on('GET', '/v1/articles/:id', ({ params }) => ({
    data: {
      id: Number(params.id),
      title: `文章 ${params.id}`,
      content: '# 欢迎\n\n这是一篇**示例**文章。',
      created_at: '2024-05-01T08:00:00+08:00',
    },
  }))
  server.on('GET', '/v1/notifications', ({ query }) => {
    // A missing start_id is null, which Number makes 0, so the notice is sent. Asking again with
    // the last_id of 1 gives an empty list, which ends the paging.
    const start_id = Number(query.get('start_id'))
    const notice = { id: 1, title: '欢迎使用', content: '点击查看详情', created_at: '2024-05-01T08:00:00Z' }
    return { start_id, per_page: 20, last_id: 1, data: start_id === 0 ? [notice] : [] }
  })
  server.on('GET', '/v1/notifications/promotions', () => ({ data: [] }))
  server.on('POST', '/v1/diagnosis/upload', () => ({}))
}
