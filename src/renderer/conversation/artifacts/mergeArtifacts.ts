import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { TurnArtifact } from '../chatTurn'

const OPERATION_RANK: Record<string, number> = { view: 0, create: 1, modify: 2, delete: 3 }

const rankOf = ({ operation = 'create' }: TurnArtifact) => OPERATION_RANK[operation] ?? 1

/** Two records of one file: the first one stands, with what the second knows better. */
export function mergeArtifactPair(primary: TurnArtifact, secondary: TurnArtifact): TurnArtifact {
  const merged = { ...primary }
  if (rankOf(secondary) > rankOf(primary)) merged.operation = secondary.operation
  if (!merged.edits?.length && secondary.edits) merged.edits = secondary.edits
  if (merged.source === 'text-fallback' && secondary.source !== 'text-fallback') {
    if (secondary.source) merged.source = secondary.source
    else delete merged.source
  }
  return merged
}

/** All that is recorded of one file. */
export interface FileRecords {
  artifact: TurnArtifact
  /** Oldest first. */
  records: TurnArtifact[]
}

/** Puts the records of each file together, at the place of its first mention. */
export function groupByFile(artifacts: TurnArtifact[]): FileRecords[] {
  const files = new Map<string, FileRecords>()
  for (const artifact of artifacts) {
    const key = normalizeArtifactPath(artifact.path)
    const file = files.get(key)
    if (!file) files.set(key, { artifact, records: [artifact] })
    else {
      file.records.push(artifact)
      file.artifact = mergeArtifactPair(file.artifact, artifact)
    }
  }
  return [...files.values()]
}
