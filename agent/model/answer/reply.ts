import type { ProviderMetadata, TextStreamPart, ToolSet } from 'ai'
import { endless } from '../failure/failure'
import type { ModelSettings } from '../settings'
import type { ModelCall, Thought } from '../talk/messages'
import { createKeyFilter } from './keyFilter'
import { catchPictures } from './pictures/catchPictures'
import { splitThoughts } from './taggedThoughts'

export interface ModelReply {
  text: string
  thoughts: Thought[]
  toolCalls: ModelCall[]
  /** What its service wants back with the whole of it. */
  marks?: ProviderMetadata
  /** In base64; they stand in no text. */
  pictures: string[]
  finishReason: string
  /** What the model had in mind with its answer; 0 when the service doesn't tell. */
  usedTokens: number
  /** What it has read for it. */
  readTokens: number
}

export interface Listener {
  text(piece: string): void
  thought(piece: string): void
  /** It begins to write a call. */
  call(id: string, name: string): void
  /** Something has come of the answer. */
  alive(): void
}

/** Twice what the longest answer of any model comes to; a page would take minutes to draw more. */
const MAX_LENGTH = 1_000_000

function lengthOf(part: TextStreamPart<ToolSet>): number {
  if (part.type === 'reasoning-delta') return part.text.length
  return part.type === 'tool-input-delta' ? part.delta.length : 0
}

/** Models write names as in "functions.read", and services refuse a conversation with such a name. */
const plainToolName = (name: string): string =>
  name
    .replace(/^.*[.:](?=.)/, '')
    .replace(/[^\w-]/g, '_')
    .slice(0, 64)

/** Puts an answer together from what comes of it, and tells its texts at once. */
export function createReply({ url, model, key, api }: ModelSettings, heard: Listener) {
  const reply: ModelReply = {
    text: '',
    thoughts: [],
    toolCalls: [],
    pictures: [],
    finishReason: '',
    usedTokens: 0,
    readTokens: 0,
  }
  let length = 0
  function grow(more: number): void {
    length += more
    if (length > MAX_LENGTH) throw endless()
  }
  const shownThought = createKeyFilter(key, heard.thought)
  const shownText = createKeyFilter(key, (piece) => {
    grow(piece.length)
    reply.text += piece
    heard.text(piece)
  })
  const drawn = catchPictures(shownText.push, (picture) => reply.pictures.push(picture))

  /** By the marks of this protocol services find what they have stored, and many store nothing. */
  const marksOf = ({ providerMetadata }: { providerMetadata?: ProviderMetadata }) =>
    api === 'openai-responses' ? undefined : providerMetadata

  const beginThought = (text: string, marks?: ProviderMetadata) =>
    void reply.thoughts.push({ text, after: reply.text.length, providerOptions: marks })

  function think(piece: string, marks?: ProviderMetadata): void {
    const last = reply.thoughts.at(-1)
    if (last) Object.assign(last, { text: last.text + piece }, marks && { providerOptions: marks })
    else beginThought(piece, marks)
    shownThought.push(piece)
  }
  const written = splitThoughts(`${url} ${model}`, drawn.push, think)

  return {
    reply,
    take(part: TextStreamPart<ToolSet>): void {
      grow(lengthOf(part))
      switch (part.type) {
        case 'reasoning-start':
          return beginThought('', marksOf(part))
        case 'reasoning-delta':
          return think(part.text, marksOf(part))
        case 'text-delta':
          return written.push(part.text)
        case 'tool-input-start':
          return heard.call(part.id, plainToolName(part.toolName))
        case 'tool-call': {
          const { toolCallId: id, input } = part
          const name = plainToolName(part.toolName)
          // Broken arguments come as the text that they are.
          const args = typeof input === 'string' ? input : JSON.stringify(input)
          reply.toolCalls.push({ id, name, arguments: args, providerOptions: marksOf(part) })
          return
        }
        case 'finish-step': {
          const { openaiCompatible: marks } = part.providerMetadata ?? {}
          reply.finishReason =
            part.rawFinishReason === 'sensitive' ? 'content-filter' : part.finishReason
          if (marks) reply.marks = { openaiCompatible: marks }
          reply.usedTokens = part.usage.totalTokens ?? 0
          reply.readTokens = part.usage.inputTokens ?? 0
        }
      }
    },
    /** Whatever was held back is told. */
    end(isWhole: boolean): void {
      written.end(isWhole && reply.finishReason !== 'length')
      drawn.end()
      shownThought.end()
      shownText.end()
    },
  }
}
