/** Which creations the public gallery has. The walls learn here at once what a page has shared or withdrawn. */
import { provided, Store } from '../../base'
import { AiApi } from '../../servers'

/** By the creation's id; those that nobody has touched are not named. */
export class SharedCreations extends Store<ReadonlyMap<number, boolean>> {
  static readonly create = (): SharedCreations => new SharedCreations(new Map())

  async share(creationId: number): Promise<void> {
    await AiApi.shareCreativeHistoryToGallery(creationId)
    this.#tell(creationId, true)
  }

  async withdraw(creationId: number): Promise<void> {
    await AiApi.cancelShareCreativeHistoryToGallery(creationId)
    this.#tell(creationId, false)
  }

  #tell(creationId: number, isShared: boolean): void {
    this.emit(new Map(this.state).set(creationId, isShared))
  }
}

export const sharedCreations = (): SharedCreations => provided(SharedCreations)
