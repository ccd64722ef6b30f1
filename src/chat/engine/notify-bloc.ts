/** Notices above a conversation, which every question takes away. It waits for the first screen that shows any. */
import { Bloc } from '../../base'

export class NotifyResetEvent {
  readonly topic = 'notify'
}

export class NotifyInitial {
  readonly kind = 'initial'
}

export class NotifyBloc extends Bloc<NotifyResetEvent, NotifyInitial> {
  constructor() {
    super(new NotifyInitial())
    this.on(NotifyResetEvent, (_event, emit) => emit(new NotifyInitial()))
  }
}
