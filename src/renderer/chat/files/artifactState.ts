/*
 * Turns the file records of a conversation into the lists that the panel shows. Records are
 * flattened in turn order, grouped by file, folded into one history each and filtered by madeFiles
 * before they become items.
 */
import { fileNameOf } from '../../../shared/artifactPaths'
import { computeEditStats, groupByFile } from '../../conversation/artifacts'
import { madeFiles } from '../../conversation/artifacts/madeFiles'
import type { ChatTurn } from '../../conversation/chatTurn'
import type { ArtifactState, ArtifactStoreItem } from '../../taskSpace'
import { readHistory } from './fileHistory'
import type { FileHistory } from './fileHistory'

function toItem({ path, name, operation, edits, firstText }: FileHistory): ArtifactStoreItem {
  // A missing operation counts as made too; line counts are added for modified files alone.
  const isMade = operation !== 'modify'
  return {
    path,
    name: name || fileNameOf(path) || path,
    kind: isMade ? 'artifact' : 'change',
    lastOp: isMade ? 'create' : 'edit',
    edits,
    firstText,
    ...(!isMade && computeEditStats(edits)),
  }
}

/** What a conversation did to files, as far as they are there. */
export function buildArtifactState(turns: ChatTurn[]): ArtifactState {
  const files = groupByFile(turns.flatMap(({ artifacts }) => artifacts)).map(readHistory)
  const changes = madeFiles<FileHistory>(files).map(toItem)
  // Made files stand in both lists, so changes is the full one.
  return { artifacts: changes.filter(({ kind }) => kind === 'artifact'), changes }
}
