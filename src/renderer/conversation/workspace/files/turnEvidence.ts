import type { ChatTurn, ToolCallBlockRecord, TurnArtifact, TurnBlock } from '../../chatTurn'

const isCounted = (block: TurnBlock): block is ToolCallBlockRecord =>
  block.type === 'tool_call' && block.status !== 'failed' && block.status !== 'cancelled'

/**
 * Other conversations write into the same workspace: a changed file belongs to a turn that worked
 * with tools and named the file, in its answer or in what it gave a tool.
 */
export function filterSideEffectsByTurnEvidence(
  changed: TurnArtifact[],
  turn: ChatTurn | undefined,
): TurnArtifact[] {
  const calls = turn?.blocks.filter(isCounted) ?? []
  if (!turn || calls.length === 0) return []
  const texts = turn.blocks.flatMap((block) => (block.type === 'text' ? [block.content] : []))
  const inputs = calls.flatMap(({ rawInput }) => (rawInput ? [JSON.stringify(rawInput)] : []))
  const evidence = [...texts, ...inputs].join('\n').toLowerCase()
  const owned = changed.filter(({ name }) => evidence.includes(name.toLowerCase()))
  if (owned.length < changed.length) {
    const paths = (files: TurnArtifact[]) => files.map(({ path }) => path)
    const dropped = changed.filter((file) => !owned.includes(file))
    const details = { turnId: turn.id, kept: paths(owned), dropped: paths(dropped) }
    console.debug('[turnFileDiff] 副作用产物归属校验', details)
  }
  return owned
}
