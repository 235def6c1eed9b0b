import { shallowReactive } from 'vue'
import type { ChatTurn } from '../../conversation/chatTurn'
import { clearPersistedChatError } from '../../conversation/diagnostics/chatErrorSnapshot'
import { findBlock } from '../../conversation/store/blocks'
import type { OutgoingMessage } from '../outgoingMessage'
import { asUnsent } from './asUnsent'
import {
  dropMessage,
  isInHand,
  keepMessage,
  letGo,
  loadMessages,
  named,
  saveMessage,
} from './keptMessages'
import type { Kept } from './keptMessages'
import { isHeld, isSameText } from './timesSaid'

/** A message that its agent doesn't have, and how the conversation shows it. */
export interface UnsentTurn<Message extends OutgoingMessage> {
  message: Kept<Message>
  turn: ChatTurn
}

interface Conversation<Message extends OutgoingMessage> {
  /** By which the host knows it. */
  key: string
  /** What its agent has. */
  turns: ChatTurn[]
  withdrawTurn(turn: ChatTurn): void
  /** It was deleted, or its account has left: nothing more is kept of it. */
  isOver(): boolean
  /** Shows a message from before the page was loaded. */
  toTurn(message: Message): ChatTurn
}

/** Sends the messages of a conversation, and keeps those that its agent doesn't get. */
export function createUnsent<Message extends OutgoingMessage>(conversation: Conversation<Message>) {
  const { key, turns, withdrawTurn, toTurn, isOver } = conversation
  const left = shallowReactive<UnsentTurn<Message>[]>([])

  /** Messages that are kept in its name. */
  const held = new Set<string>()

  function remove(gone: UnsentTurn<Message>): void {
    const index = left.indexOf(gone)
    if (index >= 0) left.splice(index, 1)
  }

  /** The agent now has these words once more, but from another message. */
  function noteSaid(prompt: string): void {
    for (const [index, unsent] of left.entries()) {
      if (!isSameText(unsent.message.prompt, prompt)) continue
      const message = { ...unsent.message, timesSaid: unsent.message.timesSaid + 1 }
      left[index] = { ...unsent, message }
      void saveMessage(key, message)
    }
  }

  function leave(unsent: UnsentTurn<Message>): void {
    if (!isOver()) void saveMessage(key, unsent.message)
    left.push(unsent)
    letGo(unsent.message.id)
  }

  function withdraw(kept: Kept<Message>, turn: ChatTurn): void {
    const isStopped = turn.stopReason === 'cancelled'
    const message = { ...kept, isStopped, failure: findBlock(turn, 'error', () => true) }
    withdrawTurn(turn)
    // It stays with the message.
    clearPersistedChatError(key)
    leave({ message, turn: asUnsent(turn, message) })
  }

  return {
    left,
    remove,
    /** One that was removed to be sent waits again, as it did before. */
    leave,
    noteSaid,
    /** The conversation begins anew. */
    forget(): void {
      for (const { message } of left.splice(0)) void dropMessage(key, message.id)
    },

    keep(message: Message): Promise<Kept<Message>> {
      const own = named(message)
      held.add(own.id)
      return keepMessage(key, own, turns)
    },

    /** Its page is gone: they wait for the next one that opens it. */
    letGo: () => held.forEach(letGo),

    /** `send` begins a turn at once, and settles when that is over. Answers whether the agent has it. */
    async deliver(
      kept: Kept<Message>,
      send: (onReceived: () => void) => Promise<void>,
    ): Promise<boolean> {
      let isReceived = false
      const answered = send(() => {
        isReceived = true
        noteSaid(kept.prompt)
        void dropMessage(key, kept.id)
      })
      const turn = turns.at(-1)!
      // The turn shows its failure itself.
      await answered.catch(() => {})
      if (!isReceived) withdraw(kept, turn)
      return isReceived
    },

    /** Finds what earlier pages could not send. Only a past that came from the agent shows what it has. */
    async find(isPastKnown: boolean): Promise<void> {
      const all = await loadMessages<Message>(key)
      const replaced = new Set(all.flatMap(({ replaces = [] }) => replaces))
      for (const message of all.filter(({ id }) => !replaced.has(id) && !isInHand(id))) {
        const known = left.find((one) => one.message.id === message.id)
        // What this page knows may be newer than what was read.
        if (isHeld(known?.message ?? message, turns)) {
          if (known) remove(known)
          if (isPastKnown) void dropMessage(key, message.id)
        } else if (!known) {
          const turn = { ...toTurn(message), id: `unsent-${message.id}` }
          left.push({ message, turn: asUnsent(turn, message) })
        }
      }
    },

    /** All that was said, in the order in which it was said. */
    among(told: ChatTurn[]): ChatTurn[] {
      if (left.length === 0) return told
      const shown = [...told]
      const inOrder = left
        // The agent may tell its past at any time.
        .filter(({ message }) => !isHeld(message, told))
        .toSorted(
          ({ message: one }, { message: other }) =>
            one.place - other.place || Number(one.id) - Number(other.id),
        )
      for (const { message, turn } of inOrder.toReversed()) shown.splice(message.place, 0, turn)
      return shown
    },
  }
}

export type Unsent<Message extends OutgoingMessage> = ReturnType<typeof createUnsent<Message>>
