import type { ModelCapabilities } from '../../../../shared/modelCapabilities'
import type { CustomModelDraft } from '../draft/modelDraft'

/** Never in place of what the user typed or the stored entry says. */
function fill(row: CustomModelDraft, known: ModelCapabilities): boolean {
  const { image, contextWindow, maxTokens } = row
  row.image ??= known.input?.includes('image')
  row.contextWindow ||= String(known.contextWindow ?? '')
  row.maxTokens ||= String(known.maxTokens ?? '')
  return row.image !== image || row.contextWindow !== contextWindow || row.maxTokens !== maxTokens
}

/** Completes models with what is known of them, and asks for each only once. */
export function useCapabilities() {
  const cache = new Map<string, ModelCapabilities>()
  let settled: Promise<unknown> = Promise.resolve()

  async function capabilitiesOf(ids: string[]): Promise<void> {
    const unknown = [...new Set(ids)].filter((id) => id && !cache.has(id))
    if (unknown.length === 0) return
    for (const id of unknown) cache.set(id, {})
    const found = await window.api.sandbox
      .lookupModelCapabilities({ ids: unknown })
      .catch((): Record<string, ModelCapabilities> => ({}))
    for (const [id, capabilities] of Object.entries(found)) cache.set(id, capabilities)
  }

  /** Takes the rows as they are when the answer comes; true when it had something to add. */
  async function fillCapabilities(rows: CustomModelDraft[]): Promise<boolean> {
    const answer = capabilitiesOf(rows.map(({ id }) => id.trim()))
    settled = Promise.all([settled, answer])
    await answer
    return rows.filter((row) => fill(row, cache.get(row.id.trim()) ?? {})).length > 0
  }

  return {
    fillCapabilities,
    /** When all that was asked for has been filled in. */
    settled: () => settled,
  }
}

export type Capabilities = ReturnType<typeof useCapabilities>
