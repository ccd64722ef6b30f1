/** What the AI server tells everybody: its switches, the newest version, notices and articles. */
import type { AiServer } from '../ai-server'

export function addRoutes(server: AiServer): void {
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
  server.on('GET', '/v1/images/background', () => ({ preset: [] }))
  server.on('GET', '/v1/articles/:id', ({ params }) => ({
    data: {
      id: Number(params.id),
      title: `文章 ${params.id}`,
      content: '# 欢迎\n\n这是一篇**示例**文章。',
      created_at: '2024-05-01T08:00:00+08:00',
    },
  }))
  server.on('GET', '/v1/notifications', ({ query }) => {
    const start_id = Number(query.get('start_id'))
    const notice = { id: 1, title: '欢迎使用', content: '点击查看详情', created_at: '2024-05-01T08:00:00Z' }
    return { start_id, per_page: 20, last_id: 1, data: start_id === 0 ? [notice] : [] }
  })
  server.on('GET', '/v1/notifications/promotions', () => ({ data: [] }))
  server.on('POST', '/v1/diagnosis/upload', () => ({}))
}
