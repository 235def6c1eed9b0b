import type { MetadataExtractor } from '@ai-sdk/openai-compatible'
import type { JSONValue } from 'ai'
import { isRecord } from '../../../../src/shared/isRecord'
import { recordsIn } from './fields'
import type { Fields } from './fields'

const TEXTS: Record<string, string> = { 'reasoning.text': 'text', 'reasoning.summary': 'summary' }

/** A thought comes in many pieces, of which the last one may only be its signature. */
function joined(last: Fields | undefined, piece: Fields): Fields | undefined {
  const text = TEXTS[String(piece.type)]
  if (!last || !text || last.type !== piece.type || last.index !== piece.index) return undefined
  const news = Object.entries(piece).filter(([, value]) => value != null)
  return {
    ...last,
    ...Object.fromEntries(news),
    [text]: [last[text], piece[text]].map((one) => one ?? '').join(''),
  }
}

/** Keeps what OpenRouter tells of a thought, and wants back as it came, with the answer that it led to. */
export const thoughtDetails: MetadataExtractor = {
  extractMetadata: async () => undefined,
  createStreamExtractor() {
    const details: Fields[] = []
    return {
      processChunk(chunk) {
        const [choice] = recordsIn(isRecord(chunk) && chunk.choices)
        const said = choice && isRecord(choice.delta) ? choice.delta : {}
        for (const piece of recordsIn(said.reasoning_details)) {
          const whole = joined(details.at(-1), piece)
          if (whole) details.pop()
          details.push(whole ?? piece)
        }
      },
      buildMetadata: () =>
        details.length > 0
          ? { openaiCompatible: { reasoning_details: details as JSONValue[] } }
          : undefined,
    }
  },
}
