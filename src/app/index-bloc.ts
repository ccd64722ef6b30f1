/** Which tab of the home page is shown. */
import { Bloc } from '../base'

export class IndexState {
  readonly index: number
  constructor(index: number) {
    this.index = index
  }
}

export abstract class IndexEvent {}

export class TabChangeEvent extends IndexEvent {
  readonly index: number
  constructor(index: number) {
    super()
    this.index = index
  }
}

export class IndexBloc extends Bloc<IndexEvent, IndexState> {
  constructor() {
    super(new IndexState(0))
    this.on(TabChangeEvent, (event, emit) => emit(new IndexState(event.index)))
  }
}
