import type { ChatTurn, TurnBlock } from '../../chatTurn'
import type { MessageStore } from '../../store/useMessageStore'

const callOf = (block: TurnBlock) => (block.type === 'tool_call' ? [block.toolCallId] : [])

/**
 * A replay tells of no files that commands made without a word: they were found in the workspace, and
 * are taken over from the turns that the replay has replaced.
 */
export function keepFoundFiles(
  replaced: ChatTurn[],
  { turns, mergeSessionArtifacts }: Pick<MessageStore, 'turns' | 'mergeSessionArtifacts'>,
): void {
  const byCall = new Map(
    turns.flatMap((turn) => turn.blocks.flatMap(callOf).map((id) => [id, turn] as const)),
  )
  for (const { blocks, artifacts } of replaced) {
    const turn = blocks
      .flatMap(callOf)
      .map((id) => byCall.get(id))
      .find(Boolean)
    const found = artifacts.filter(({ source }) => source !== 'text-fallback')
    mergeSessionArtifacts(found, turn)
  }
}
