import { fileNameOf, normalizeArtifactPath } from '../../../shared/artifactPaths'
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
  /** Of the fullest path that any record gives. */
  key: string
  artifact: TurnArtifact
  /** Oldest first. */
  records: TurnArtifact[]
}

/** Puts the records of each file together, at the place of its first mention. */
export function groupByFile(artifacts: TurnArtifact[]): FileRecords[] {
  const files: FileRecords[] = []
  const byKey = new Map<string, FileRecords>()
  /** Where a bare name leads: to the first file of that name. */
  const byName = new Map<string, FileRecords>()
  for (const artifact of artifacts) {
    if (!artifact.path) continue
    const key = normalizeArtifactPath(artifact.path)
    const name = fileNameOf(key)
    const isBare = key === name
    const kept = byKey.get(key) ?? (isBare ? byName.get(name) : byKey.get(name))
    if (!kept || !key) {
      const file = { key, artifact, records: [artifact] }
      files.push(file)
      byKey.set(key, file)
      if (!byName.has(name)) byName.set(name, file)
      continue
    }
    kept.records.push(artifact)
    const isFuller = !isBare && kept.key === name
    kept.artifact = isFuller
      ? mergeArtifactPair(artifact, kept.artifact)
      : mergeArtifactPair(kept.artifact, artifact)
    if (!isFuller) continue
    byKey.delete(name)
    byKey.set(key, Object.assign(kept, { key }))
  }
  return files
}

/** One record for each file, with its fullest path. */
export const dedupeArtifactsByFile = (artifacts: TurnArtifact[]): TurnArtifact[] =>
  groupByFile(artifacts).map(({ artifact }) => artifact)
