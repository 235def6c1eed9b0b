import { workspaces } from '../../conversation/sessions/workspaces'
import type { OutgoingMessage } from '../outgoingMessage'
import { timesSaid } from './timesSaid'

/** A message as the host keeps it, from the moment it is sent until the agent has it. */
export interface KeptMessage extends OutgoingMessage {
  id: string
  /** So many turns of the agent stand before it. */
  place: number
  /** So often the agent had been told the same words before. */
  timesSaid: number
  /** Its author stopped it before the agent was heard. */
  isStopped?: boolean
}

/** Messages that this page is taking care of, or has brought to their agents. */
const inHand = new Set<string>()
/** What is being written or removed, by message. */
const work = new Map<string, Promise<void>>()

export const isInHand = (id: string): boolean => inHand.has(id)

/** It is nobody's concern any more until somebody opens its task. */
export const letGo = (id: string): void => void inHand.delete(id)

let latest = 0

/** Ids sort by the time of sending. */
const newMessageId = (): string => String((latest = Math.max(latest + 1, Date.now())))

export type NamedMessage = OutgoingMessage & { id: string }

/** It keeps its id wherever it goes from here. */
export const named = (message: OutgoingMessage): NamedMessage =>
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

export const saveMessage = (taskId: string, message: KeptMessage): Promise<void> =>
  inOrder(message.id, () => window.api.chatCache.saveUnsentMessage(taskId, message))

/** Resolves once the message would outlive the program. */
export async function keepMessage(
  taskId: string,
  message: NamedMessage,
  /** What the agent is told before it. */
  ahead: OutgoingMessage[] = [],
): Promise<KeptMessage> {
  const turns = workspaces.get(taskId)?.turns ?? []
  const isSame = ({ prompt }: OutgoingMessage) => prompt === message.prompt
  const kept = {
    ...message,
    place: turns.length,
    timesSaid: timesSaid(message.prompt, turns) + ahead.filter(isSame).length,
  }
  inHand.add(kept.id)
  await saveMessage(taskId, kept)
  for (const id of kept.replaces ?? []) void dropMessage(taskId, id)
  return kept
}

export const dropMessage = (taskId: string, id: string): Promise<void> =>
  inOrder(id, () => window.api.chatCache.removeUnsentMessage(taskId, id))

export const loadMessages = async (taskId: string): Promise<KeptMessage[]> =>
  (await window.api.chatCache.loadUnsentMessages(taskId).catch(() => [])) as KeptMessage[]
