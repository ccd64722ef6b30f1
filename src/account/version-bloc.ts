/** Asks the AI server whether this version is still served, when the sign-in page opens. */
import { Bloc, logger } from '../base'
import { APIServer } from '../servers'

export class VersionCheckEvent {
  readonly topic = 'version'
}

export interface VersionState {
  readonly isChecked: boolean
}

export class VersionBloc extends Bloc<VersionCheckEvent, VersionState> {
  static readonly create = (): VersionBloc => new VersionBloc()

  constructor() {
    super({ isChecked: false })
    this.on(VersionCheckEvent, async (_event, emit) => {
      emit({ isChecked: false })
      try {
        await APIServer.versionCheck()
        emit({ isChecked: true })
      } catch (error) {
        logger.warn('The version could not be checked', error)
      }
    })
  }
}
