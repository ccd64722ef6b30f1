/** An empty page with a title, in the place of a screen that is still to come. */
import { Page } from '../ui'

export function comingScreen(title: string) {
  return () => <Page title={title}>{null}</Page>
}
