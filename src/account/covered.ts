/** The cover over a page while a request runs. */
import { MINUTE } from '../base'
import { showLoading, text } from '../ui'

/** It goes with the answer: a question to the user may follow. */
export async function covered<T>(request: Promise<T>): Promise<T> {
  const uncover = showLoading(text('processing-wait'), 2 * MINUTE)
  try {
    return await request
  } finally {
    uncover()
  }
}
