/** The day selection, of which there is no more than a first word so far. */
import type { Note } from '../../notes'
import { EmptyView } from '../../ui'
import { TitledPage } from './titled-page'

export function ZeriPage({ note }: { readonly note: Note }) {
  return (
    <TitledPage note={note}>
      <EmptyView>测试”</EmptyView>
    </TitledPage>
  )
}
