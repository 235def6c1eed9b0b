import {
  isArtifactNoisePath,
  isSameArtifactFile,
  normalizeArtifactPath,
} from '../../../shared/artifactPaths'
import { computeEditStats, dedupeArtifactsByFile } from '../../conversation/artifacts'
import { hasWorkspaceFile } from '../../conversation/artifacts/workspaceScan'
import type { ArtifactEdit, ChatTurn, TurnArtifact } from '../../conversation/chatTurn'
import type { ArtifactStateSnapshot, ArtifactStoreItem } from '../../taskSpace'

const LAST_OP: Record<string, ArtifactStoreItem['lastOp']> = { modify: 'edit', delete: 'delete' }

function toItem({ path, name, operation = 'create', edits, source }: TurnArtifact) {
  const lastOp = LAST_OP[operation] ?? 'create'
  const item: ArtifactStoreItem = {
    path,
    name: name || path.split('/').pop() || path,
    kind: lastOp === 'create' ? 'artifact' : 'change',
    lastOp,
    edits,
    source,
  }
  return lastOp === 'create' ? item : { ...item, ...computeEditStats(edits) }
}

const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** Finds all that was changed in a file since it was there, in the order in which it was. */
function collectEdits(artifacts: TurnArtifact[]) {
  const byName = new Map<string, TurnArtifact[]>()
  for (const artifact of artifacts) {
    if (artifact.operation !== 'modify' || !artifact.edits) continue
    const name = nameOf(normalizeArtifactPath(artifact.path))
    byName.set(name, [...(byName.get(name) ?? []), artifact])
  }
  return ({ path, edits }: TurnArtifact): ArtifactEdit[] | undefined => {
    const alike = byName.get(nameOf(normalizeArtifactPath(path))) ?? []
    const own = alike.filter((artifact) => isSameArtifactFile(artifact.path, path))
    return own.length > 0 ? own.flatMap((artifact) => artifact.edits!) : edits
  }
}

/**
 * What a conversation did to files; those that the agent only read are not among them.
 * @param paths a listing of the workspace, or null while nobody can say which files there are
 */
export function buildArtifactState(
  turns: ChatTurn[],
  paths: ReadonlySet<string> | null,
): ArtifactStateSnapshot {
  const recorded = turns.flatMap(({ artifacts }) => artifacts)
  const files = dedupeArtifactsByFile(recorded)
  const editsOf = collectEdits(recorded)
  const changes = files
    .filter(({ path, operation }) => operation !== 'view' && !isArtifactNoisePath(path))
    .map((file) => toItem({ ...file, edits: editsOf(file) }))
    .map((item) =>
      paths && !hasWorkspaceFile(paths, item.path) ? { ...item, missing: true } : item,
    )
  return {
    artifacts: changes.filter(({ kind }) => kind === 'artifact'),
    changes,
    existsChecked: paths !== null,
  }
}
