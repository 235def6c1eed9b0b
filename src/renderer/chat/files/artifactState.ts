import { fileNameOf, isArtifactNoisePath } from '../../../shared/artifactPaths'
import { computeEditStats, groupByFile } from '../../conversation/artifacts'
import { hasWorkspaceFile } from '../../conversation/artifacts/workspaceScan'
import type { ChatTurn } from '../../conversation/chatTurn'
import type { ArtifactStateSnapshot, ArtifactStoreItem } from '../../taskSpace'
import { readHistory } from './fileHistory'
import type { FileHistory } from './fileHistory'

const LAST_OP: Record<string, ArtifactStoreItem['lastOp']> = { modify: 'edit', delete: 'delete' }

function toItem({ path, name, operation = 'create', edits, source, firstText }: FileHistory) {
  const lastOp = LAST_OP[operation] ?? 'create'
  const item: ArtifactStoreItem = {
    path,
    name: name || fileNameOf(path) || path,
    kind: lastOp === 'create' ? 'artifact' : 'change',
    lastOp,
    edits,
    firstText,
    source,
  }
  return lastOp === 'create' ? item : { ...item, ...computeEditStats(edits) }
}

/**
 * What a conversation did to files; those that the agent only read are not among them.
 * @param paths a listing of the workspace, or null while nobody can say which files there are
 */
export function buildArtifactState(
  turns: ChatTurn[],
  paths: ReadonlySet<string> | null,
): ArtifactStateSnapshot {
  const changes = groupByFile(turns.flatMap(({ artifacts }) => artifacts))
    .filter(({ artifact }) => artifact.operation !== 'view' && !isArtifactNoisePath(artifact.path))
    .map((file) => toItem(readHistory(file)))
    .map((item) =>
      paths && !hasWorkspaceFile(paths, item.path) ? { ...item, missing: true } : item,
    )
  return {
    artifacts: changes.filter(({ kind }) => kind === 'artifact'),
    changes,
    existsChecked: paths !== null,
  }
}
