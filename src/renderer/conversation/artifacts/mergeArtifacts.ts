import { isSameArtifactKey, normalizeArtifactPath } from '../../../shared/artifactPaths'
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

interface FileRecord {
  key: string
  artifact: TurnArtifact
}

/** One record for each file, at the place of its first mention and with its fullest path. */
export function dedupeArtifactsByFile(artifacts: TurnArtifact[]): TurnArtifact[] {
  const files: FileRecord[] = []
  // Records of one file end in the same name, whatever folders they give.
  const byName = new Map<string, FileRecord[]>()
  for (const artifact of artifacts) {
    if (!artifact.path) continue
    const key = normalizeArtifactPath(artifact.path)
    const name = key.slice(key.lastIndexOf('/') + 1)
    const alike = byName.get(name) ?? []
    byName.set(name, alike)
    const kept = alike.find((file) => isSameArtifactKey(file.key, key))
    if (!kept) {
      const file = { key, artifact }
      files.push(file)
      alike.push(file)
    } else if (!kept.key.includes('/') && key.includes('/'))
      Object.assign(kept, { key, artifact: mergeArtifactPair(artifact, kept.artifact) })
    else kept.artifact = mergeArtifactPair(kept.artifact, artifact)
  }
  return files.map(({ artifact }) => artifact)
}
