/** How often each model may still be asked for nothing today. */
import { logger } from '../../base'
import { Ability, APIServer, type FreeModelCount, UserBloc } from '../../servers'

export class FreeCountReloadAllEvent {
  /** Offers to sign in to whoever has not. */
  readonly checkSignin: boolean
  constructor(checkSignin: boolean) {
    this.checkSignin = checkSignin
  }
}

export class FreeCountInitial {
  readonly kind = 'initial'
}
export class FreeCountLoadedState {
  readonly kind = 'loaded'
  readonly counts: readonly FreeModelCount[]
  readonly needSignin: boolean
  /** These counts are older: new ones could not be read. */
  readonly error: unknown
  constructor(counts: readonly FreeModelCount[], needSignin: boolean, error?: unknown) {
    this.counts = counts
    this.needSignin = needSignin
    this.error = error
  }
}
export type FreeCountState = FreeCountInitial | FreeCountLoadedState

export class FreeCountBloc extends UserBloc<FreeCountReloadAllEvent, FreeCountState> {
  static readonly create = (): FreeCountBloc => new FreeCountBloc()

  constructor() {
    super(new FreeCountInitial())
    this.on(FreeCountReloadAllEvent, async ({ checkSignin }, emit) => {
      const isSignedIn = Ability.isUserLogon()
      const needSignin = !isSignedIn && checkSignin
      const userId = APIServer.storedUserId()
      const isSameUser = () => APIServer.storedUserId() === userId
      try {
        const counts = await (isSignedIn ? APIServer.userFreeStatistics() : APIServer.freeChatCounts())
        if (isSameUser()) emit(new FreeCountLoadedState(counts, needSignin))
      } catch (error) {
        logger.error('The free counts could not be read', error)
        if (!isSameUser()) return
        const counts = this.state.kind === 'loaded' ? this.state.counts : []
        emit(new FreeCountLoadedState(counts, needSignin, error))
      }
    })
  }
}
