/*
 * Puts a question from the agent into a turn as an ask_user block and later records on that block
 * what the user replied. A request moves the turn to waiting_user; an answer or a skip finds the
 * block by its id among all turns, returns its turn to streaming and makes it the current turn
 * again. Blocks and turns are changed in place, since the shared state is reactive.
 */
import { isRecord } from '../../../../shared/isRecord'
import type { AskUserBlockRecord, AskUserSchema, ChatTurn } from '../../chatTurn'
import { blocksOf, findBlock } from '../blocks'
import type { Frame } from '../frame'
import type { ProseBlock } from '../prose/proseBlocks'
import type { ConversationState } from '../state'
import { fieldsOf, listOf, textOf } from '../wire'

const PLACEHOLDER = '待确认...'

/** Stored as the agent wrote it. */
function schemaOf(request: unknown): AskUserSchema | undefined {
  const { schema, questions } = fieldsOf(request)
  // A request may bring a whole schema or only a list of questions; the bare list is wrapped, so
  // that both have one shape.
  const given = isRecord(schema) ? schema : { questions }
  return Array.isArray(given.questions) ? (given as unknown as AskUserSchema) : undefined
}

/** The questions of a conversation, and what the user says to them. */
export function useAskUserStore({ turns, currentTurn }: ConversationState) {
  /** The agent goes on with the turn that had waited. */
  function settle(blockId: string, outcome: Partial<AskUserBlockRecord>): void {
    // An id that matches no block changes nothing.
    for (const turn of turns) {
      const block = findBlock(turn, 'ask_user', ({ id }) => id === blockId)
      if (!block) continue
      Object.assign(block, outcome)
      turn.status = 'streaming'
      currentTurn.value = turn
      return
    }
  }

  return {
    answerAskUser: (blockId: string, answer: string, answers?: Record<string, string>) =>
      settle(blockId, { status: 'answered', answer, ...(answers && { answers }) }),
    skipAskUser: (blockId: string) => settle(blockId, { status: 'skipped' }),

    /** The agent waits for the answer now; its tool call may have brought the question already. */
    handleQuestionRequest(turn: ChatTurn, { update }: Frame): void {
      const toolCallId = textOf(update.toolCallId) ?? ''
      const schema = schemaOf(update.request)
      const text = listOf(schema?.questions)
        .map(({ question }) => textOf(question) ?? '')
        .join('\n')
      // A request that finds a waiting block fills it in instead of adding a second one. A missing
      // schema or an empty text adds no field here, so what the block already shows stays.
      const waiting = findBlock(turn, 'ask_user', ({ status }) => status === 'waiting')
      if (waiting) {
        Object.assign(waiting, { toolCallId }, schema && { schema }, text && { question: text })
        return
      }
      const call = findBlock(turn, 'tool_call', (one) => one.toolCallId === toolCallId)
      if (call) Object.assign(call, { status: 'completed', kind: 'internal' })
      const isStreaming = (block: ProseBlock) => block.isStreaming
      // Prose stops streaming before the question is appended, so that nothing above it still
      // looks unfinished.
      for (const type of ['text', 'thinking'] as const)
        for (const block of blocksOf(turn, type, isStreaming)) block.isStreaming = false
      turn.blocks.push({
        id: `ask_${toolCallId}`,
        type: 'ask_user',
        question: text || PLACEHOLDER,
        status: 'waiting',
        toolCallId,
        ...(schema && { schema }),
        createdAt: Date.now(),
      })
      turn.status = 'waiting_user'
    },
  }
}
