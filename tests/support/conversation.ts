import './pageGlobals'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, vi } from 'vitest'
import { startWorkplace } from '../../services/testing/workplace'
import type { ChatTurn, TurnBlock } from '../../src/renderer/conversation/chatTurn'
import { releaseAll, workspaces } from '../../src/renderer/conversation/sessions/workspaces'
import { useChatWorkspace } from '../../src/renderer/conversation/workspace/useChatWorkspace'
import { startHostInProcess } from './hostInProcess'

const words = (block: TurnBlock): string => {
  switch (block.type) {
    case 'text':
    case 'thinking':
      return `${block.type}: ${block.content}`
    case 'error':
      return `error ${block.code}`
    case 'tool_call':
      return `${block.widget ? `widget ${block.widget.renderMode}` : block.kind} ${block.status}`
    case 'ask_user':
      return `question ${block.status}: ${block.answer ?? block.question}`
    case 'plan':
      return `plan: ${block.entries.map(({ status }) => status).join(' ')}`
    default:
      return block.type
  }
}

/** A turn in a line or two. */
export const inWords = ({ userMessage, status, blocks }: ChatTurn) => [
  `${userMessage.content} (${status})`,
  ...blocks.map(words),
]

/** Conversations of the page over the real host, its services and the practice agent. */
export async function startConversations({ hasRuntime = false } = {}) {
  const workplace = await startWorkplace()
  const host = await startHostInProcess(workplace, { hasRuntime })
  const opened: Array<ReturnType<typeof useChatWorkspace>> = []
  let count = 0

  // One for the whole file: a store that is still at work would bring its own back.
  setActivePinia(createPinia())

  beforeEach(() => {
    host.signInAs('u1')
    workplace.faults().reset()
    for (const level of ['debug', 'info'] as const)
      vi.spyOn(console, level).mockImplementation(() => {})
  })
  afterEach(async () => {
    for (const chat of [...opened.splice(0), ...workspaces.values()]) {
      await chat.abort()
      await chat.waitForArtifactsReady()
      chat.dispose()
    }
    releaseAll()
  })

  return {
    workplace,
    host,
    /** One of its own task unless named, with the outcomes of its turns. */
    open(taskId = `task ${++count}`) {
      const outcomes: string[] = []
      const chat = useChatWorkspace({
        sessionId: taskId,
        onTurnEnd: (outcome) => void outcomes.push(outcome),
      })
      opened.push(chat)
      return { ...chat, taskId, outcomes, told: () => chat.turns.map(inWords) }
    },
  }
}

export type Conversations = Awaited<ReturnType<typeof startConversations>>

/** Whatever takes its time comes to an end: with each look at the clock a minute has passed. */
export async function letTimeFly<T>(awaited: Promise<T>): Promise<T> {
  let now = Date.now()
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => (now += 60_000))
  try {
    return await awaited
  } finally {
    clock.mockRestore()
  }
}

/** The page and the host start anew; the agent goes on with what it does. */
export async function reopen(
  open: Conversations['open'],
  chat: ReturnType<Conversations['open']>,
): Promise<ReturnType<Conversations['open']>> {
  chat.dispose()
  await window.api.sandbox.disconnect(chat.taskId)
  const again = open(chat.taskId)
  again.hydrateFromCache(JSON.parse(JSON.stringify(chat.turns)))
  await again.ensureSession({}, { replaceLocalHistory: true })
  return again
}
