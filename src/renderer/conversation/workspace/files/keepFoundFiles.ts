import { findArtifact } from '../../artifacts/artifactIndex'
import { madeFiles } from '../../artifacts/madeFiles'
import type { ChatTurn, TurnBlock } from '../../chatTurn'

const callOf = (block: TurnBlock) => (block.type === 'tool_call' ? [block.toolCallId] : [])

function takeOver(turn: ChatTurn, { artifacts, areFilesKnown, sessionId }: ChatTurn): void {
  // What the workspace didn't have is no file of the turn, whatever its calls tell.
  if (areFilesKnown) return void Object.assign(turn, { artifacts, areFilesKnown, sessionId })
  for (const found of madeFiles(artifacts)) {
    const told = findArtifact(turn.artifacts, found.path)
    if (told) Object.assign(told, { operation: found.operation, source: found.source })
    else turn.artifacts.push(found)
  }
}

/**
 * A replay tells of no files that commands made without a word: they were found in the workspace, and
 * are taken over from the turns that the replay has replaced.
 */
export function keepFoundFiles(replaced: ChatTurn[], turns: ChatTurn[]): void {
  const byCall = new Map(
    turns.flatMap((turn) => turn.blocks.flatMap(callOf).map((id) => [id, turn] as const)),
  )
  for (const before of replaced) {
    const turn = before.blocks
      .flatMap(callOf)
      .map((id) => byCall.get(id))
      .find(Boolean)
    if (turn) takeOver(turn, before)
  }
}
