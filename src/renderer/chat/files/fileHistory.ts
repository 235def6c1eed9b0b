import { mergeArtifactPair } from '../../conversation/artifacts'
import type { FileRecords } from '../../conversation/artifacts'
import type { ArtifactEdit, TurnArtifact } from '../../conversation/chatTurn'

export interface FileHistory extends TurnArtifact {
  /** What the file held when the turn that made it had ended. */
  firstText?: string
}

const isMade = ({ operation = 'create' }: TurnArtifact) => operation === 'create'

/** A file that was made again after its removal begins anew; to be read or named is no such thing. */
function sinceRemoval(records: TurnArtifact[]): TurnArtifact[] {
  const removed = records.findLastIndex(({ operation }) => operation === 'delete')
  const later = records.slice(removed + 1)
  const isBack = later.some(
    ({ operation, source }) => operation !== 'view' && source !== 'text-fallback',
  )
  return isBack ? later : records
}

/** Follows the edits of the turn that made a file; undefined when they don't tell all. */
function replay(edits: ArtifactEdit[] = []): string | undefined {
  let text: string | undefined
  for (const { oldText, newText } of edits) {
    const at = oldText ? (text?.indexOf(oldText) ?? -1) : 0
    if (at < 0) return undefined
    text = oldText ? text!.slice(0, at) + newText + text!.slice(at + oldText.length) : newText
  }
  return text
}

/** What all turns together did to a file. */
export function readHistory({ artifact, records }: FileRecords): FileHistory {
  const current = sinceRemoval(records)
  const { operation, source } = current.reduce(mergeArtifactPair)
  const made = current.find(isMade)
  const changes = current.filter((record) => record.operation === 'modify' && record.edits)
  return {
    ...artifact,
    operation,
    source,
    edits: operation === 'create' ? made?.edits : changes.flatMap(({ edits }) => edits!),
    firstText: operation === 'modify' ? replay(made?.edits) : undefined,
  }
}
