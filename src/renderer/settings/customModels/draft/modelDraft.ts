import type { CustomModelEntry, ReasoningEfforts } from '../../../../shared/customModels'
import { capacity } from './capacity'

/** A model in the editor, with its texts as they are typed. */
export interface CustomModelDraft {
  /** Tells the rows apart while their ids change. */
  key: number
  id: string
  name: string
  contextWindow: string
  maxTokens: string
  /** Unset until the user, the stored entry or the catalogue says whether the model sees images. */
  image?: boolean
  /** The levels in their order; without any the model's thinking isn't controlled. */
  reasoningEfforts: string[]
  /** What each level sends; also of levels that were taken out. */
  reasoningWires: Record<string, string>
}

let nextKey = 0

export function modelDraft(entry?: CustomModelEntry): CustomModelDraft {
  const efforts = Object.entries(entry?.reasoningEfforts || {})
  return {
    key: nextKey++,
    id: entry?.id ?? '',
    name: entry?.name ?? '',
    contextWindow: String(entry?.contextWindow ?? ''),
    maxTokens: String(entry?.maxTokens ?? ''),
    image: entry?.input?.includes('image'),
    reasoningEfforts: efforts.map(([level]) => level),
    reasoningWires: Object.fromEntries(efforts.map(([level, wire]) => [level, wire ?? ''])),
  }
}

/** Levels that this program doesn't know go out, too: the host says what is wrong with them. */
const toEfforts = ({ reasoningEfforts, reasoningWires }: CustomModelDraft): ReasoningEfforts =>
  Object.fromEntries(
    reasoningEfforts.map((level) => [
      level,
      level === 'off' ? reasoningWires.off || null : reasoningWires[level],
    ]),
  )

/** Fails with a text for the user when a capacity can't be read. */
export function toModelEntry(row: CustomModelDraft): CustomModelEntry {
  const name = row.name.trim()
  const contextWindow = capacity(row.contextWindow)
  const maxTokens = capacity(row.maxTokens)
  return {
    id: row.id.trim(),
    ...(name && { name }),
    ...(contextWindow && { contextWindow }),
    ...(maxTokens && { maxTokens }),
    input: row.image ? ['text', 'image'] : ['text'],
    ...(row.reasoningEfforts.length > 0 && { reasoningEfforts: toEfforts(row) }),
  }
}
