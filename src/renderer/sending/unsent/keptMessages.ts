import type { ChatTurn } from '../../conversation/chatTurn'
import type { ShownError } from '../../conversation/store/lifecycle/errorBlock'
import type { OutgoingMessage } from '../outgoingMessage'
import { isSameText, timesSaid } from './timesSaid'

export type Named<Message extends OutgoingMessage> = Message & { id: string }

/** A message as the host keeps it, from the moment it is sent until the agent has it. */
export type Kept<Message extends OutgoingMessage> = Named<Message> & {
  /** So many turns of the agent stand before it. */
  place: number
  /** So often the agent had been told the same words before. */
  timesSaid: number
  /** Its author stopped it before the agent was heard. */
  isStopped?: boolean
  /** Why it could not be sent. */
  failure?: ShownError
}

/** Messages that this page is taking care of, or has brought to their agents. */
const inHand = new Set<string>()
/** What is being written or removed, by message. */
const work = new Map<string, Promise<void>>()

export const isInHand = (id: string): boolean => inHand.has(id)

/** It is nobody's concern any more until somebody opens its conversation. */
export const letGo = (id: string): void => void inHand.delete(id)

let latest = 0

/** Ids sort by the time of sending. */
const newMessageId = (): string => String((latest = Math.max(latest + 1, Date.now())))

/** It keeps its id wherever it goes from here. */
export const named = <Message extends OutgoingMessage>(message: Message): Named<Message> =>
  Object.assign(message, { id: message.id ?? newMessageId() })

/** Never rejects: a message that can't be kept goes out all the same. */
function inOrder(id: string, next: () => Promise<unknown>): Promise<void> {
  const before = work.get(id)
  async function run(): Promise<void> {
    await before
    try {
      await next()
    } catch (error) {
      console.warn('[chat] 消息未能留存:', error)
    }
    if (work.get(id) === done) work.delete(id)
  }
  const done = run()
  work.set(id, done)
  return done
}

/** Conversations are known to the host by their keys. */
export const saveMessage = (key: string, message: Kept<OutgoingMessage>): Promise<void> =>
  inOrder(message.id, () => window.api.chatCache.saveUnsentMessage(key, message))

/** Unless the same words are kept already. */
export const saveUnknownMessage = (key: string, message: Kept<OutgoingMessage>): Promise<void> =>
  inOrder(message.id, async () => {
    const { loadUnsentMessages, saveUnsentMessage } = window.api.chatCache
    const known = (await loadUnsentMessages(key)) as Kept<OutgoingMessage>[]
    if (known.every(({ prompt }) => prompt.trim() !== message.prompt))
      await saveUnsentMessage(key, message)
  })

/** Resolves once the message would outlive the program. */
export async function keepMessage<Message extends OutgoingMessage>(
  key: string,
  message: Named<Message>,
  turns: readonly ChatTurn[] = [],
  /** What the agent is told before it. */
  ahead: OutgoingMessage[] = [],
): Promise<Kept<Message>> {
  const isSame = ({ prompt }: OutgoingMessage) => isSameText(prompt, message.prompt)
  const kept = {
    ...message,
    // They are those of an earlier try.
    isStopped: undefined,
    failure: undefined,
    place: turns.length,
    timesSaid: timesSaid(message.prompt, turns) + ahead.filter(isSame).length,
  }
  inHand.add(kept.id)
  await saveMessage(key, kept)
  for (const id of kept.replaces ?? []) void dropMessage(key, id)
  return kept
}

export const dropMessage = (key: string, id: string): Promise<void> =>
  inOrder(id, () => window.api.chatCache.removeUnsentMessage(key, id))

export async function loadMessages<Message extends OutgoingMessage>(
  key: string,
): Promise<Kept<Message>[]> {
  await Promise.all(work.values())
  return (await window.api.chatCache
    .loadUnsentMessages(key)
    .catch(() => [])) as object[] as Kept<Message>[]
}
