/** The credits of a user: what was granted, and what was used each day. */
import { isValid, restOf } from '../accounts'
import type { AiServer } from '../ai-server'

export function addRoutes(server: AiServer): void {
  server.onUser('GET', '/v1/users/quota', account => ({
    total: restOf(account),
    details: account.credits.map(entry => ({ ...entry, user_id: account.id, expired: !isValid(entry) })),
  }))
  // Adds up the uses of each day: two uses of 5 and 3 on one day become one entry of 8. A Map
  // keeps the order in which days first came, so reversing it puts the day that came last in
  // front.
  server.onUser('GET', '/v1/users/quota/usage-stat', ({ uses }) => {
    const days = new Map<string, number>()
    for (const { used, created_at } of uses) {
      const date = dayOf(created_at)
      days.set(date, (days.get(date) ?? 0) + used)
    }
    return { usages: [...days].map(([date, used]) => ({ date, used })).reverse() }
  })
  // Takes a date as the list of days gives it. Of each moment only the time is left:
  // "2024-05-01T08:00:00Z" becomes "08:00:00".
  server.onUser('GET', '/v1/users/quota/usage-stat/:date', ({ uses }, { params }) => ({
    data: uses
      .filter(({ created_at }) => dayOf(created_at) === params.date)
      .map(use => ({ ...use, created_at: use.created_at.slice(11, 19) })),
  }))
  server.onUser('GET', '/v1/users/stat/free-chat-counts', () => ({
    data: [{ model: 'gpt-4o', left_count: 3, max_count: 5 }],
  }))
  server.onUser('POST', '/v2/users/custom/home-models', () => ({}))
}

/**
 * Cuts the date off an ISO text without converting time zones. Both statistics use it, so their
 * days agree.
 */
const dayOf = (moment: string): string => moment.slice(0, 10)
