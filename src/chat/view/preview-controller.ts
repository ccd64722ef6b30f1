/** Which messages of a conversation are selected, and whether they can be. */
import { Store } from '../../base'
import type { MessageType } from '../../local'
import type { ShownMessage } from '../types'

export interface Selection {
  readonly selectMode: boolean
  readonly selectedMessageIds: ReadonlySet<number>
}

const NOTHING: ReadonlySet<number> = new Set()

/** Lines in the middle of a conversation, which nobody has written. */
export function isCentredLine(type: MessageType): boolean {
  return type === 'system' || type === 'timeline' || type === 'contextBreak'
}

export class ChatPreviewController extends Store<Selection> {
  #allMessages: readonly ShownMessage[] = []

  constructor() {
    super({ selectMode: false, selectedMessageIds: NOTHING })
  }

  /** Told by the page whenever its messages have changed. */
  setMessages(messages: readonly ShownMessage[]): void {
    this.#allMessages = messages.filter(({ message }) => !isCentredLine(message.type))
  }

  enterSelectMode(): void {
    this.emit({ selectMode: true, selectedMessageIds: NOTHING })
  }

  exitSelectMode(): void {
    this.emit({ selectMode: false, selectedMessageIds: NOTHING })
  }

  toggleMessageSelected(id: number): void {
    const selected = new Set(this.state.selectedMessageIds)
    if (!selected.delete(id)) selected.add(id)
    this.#select(selected)
  }

  /** Selects every message, or none when all are selected. */
  selectAll(): void {
    if (this.#allMessages.length === 0) return
    const ids = this.#allMessages.map(({ message }) => message.id).filter(id => id !== null)
    const { selectedMessageIds } = this.state
    this.#select(ids.every(id => selectedMessageIds.has(id)) ? NOTHING : new Set(ids))
  }

  /** In the order of the conversation. */
  selectedMessages(): readonly ShownMessage[] {
    const { selectedMessageIds } = this.state
    return this.#allMessages.filter(
      ({ message }) => message.id !== null && selectedMessageIds.has(message.id),
    )
  }

  #select(selectedMessageIds: ReadonlySet<number>): void {
    this.emit({ ...this.state, selectedMessageIds })
  }
}
