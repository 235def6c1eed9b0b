import { isDiffableChangeFile, normalizeArtifactPath } from '../../../shared/artifactPaths'
import { isArtifactExistenceSuspended } from '../../tasks/offlineCacheState'
import type { ArtifactStoreItem, PanelState } from '../types'
import {
  markMissingItems,
  mergeArtifacts,
  stripMissingFlags,
  distinctItems,
} from './mergeArtifacts'

/** What both lists show: the turns' files, put right by what is known of the workspace. */
export function listedItems({ taskId, artifactState, listing }: PanelState): {
  artifacts: ArtifactStoreItem[]
  changes: ArtifactStoreItem[]
} {
  const { artifacts, changes } = artifactState
  return isArtifactExistenceSuspended(taskId)
    ? {
        artifacts: distinctItems(stripMissingFlags(artifacts)),
        changes: stripMissingFlags(changes),
      }
    : {
        artifacts: mergeArtifacts(artifacts, listing, changes),
        changes: markMissingItems(changes, listing),
      }
}

/** Changes that can be shown line by line. */
export const diffableItems = (changes: ArtifactStoreItem[]): ArtifactStoreItem[] =>
  changes.filter(({ path, name, missing }) => !missing && isDiffableChangeFile(path || name))

export const lineCountKey = (path: string, mtime = 0): string =>
  `${normalizeArtifactPath(path)}@${mtime}`
