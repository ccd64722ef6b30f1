/** The terms and the privacy policy, which the product's static site holds. */
import { configuration } from '../base'
import { openExternal } from '../ui'

const PAGES = { terms: '/terms-and-conditions.html', privacy: '/privacy-policy.html' } as const

export function openLegalPage(page: keyof typeof PAGES): void {
  void openExternal(configuration().staticSite + PAGES[page])
}
