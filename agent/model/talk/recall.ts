import type { ModelMessage } from 'ai'
import type { MemoryStep } from '../../session/memory'
import { callIdFrom } from './callIdFrom'

/** Signatures and other marks hold only where they were made, and so do the names of calls. */
function withoutMarks({ offset, messages }: MemoryStep): ModelMessage[] {
  const ids = new Map<string, string>()
  return messages.map((message, place) => {
    if (message.role === 'tool') {
      const content = message.content.map((part) =>
        part.type === 'tool-result' ? { ...part, toolCallId: ids.get(part.toolCallId)! } : part,
      )
      return { ...message, content }
    }
    if (message.role !== 'assistant' || typeof message.content === 'string') return message
    const content = message.content
      .filter(({ type }) => type !== 'reasoning')
      .map((part) => {
        if (part.type !== 'tool-call') return { ...part, providerOptions: undefined }
        const { toolCallId: id } = part
        ids.set(id, callIdFrom(`${offset} ${place} ${id}`))
        return { ...part, toolCallId: ids.get(id)!, providerOptions: undefined }
      })
    return { role: 'assistant', content }
  })
}

/** What a service is told of earlier turns, whoever answered them. */
export const recall = (steps: readonly MemoryStep[], service: string): ModelMessage[] =>
  steps
    .flatMap((step) => (step.service === service ? step.messages : withoutMarks(step)))
    .filter(({ content }) => content.length > 0)
