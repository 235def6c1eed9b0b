import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { TurnArtifact } from '../chatTurn'
import { createArtifact } from './artifactRecord'

const isChange = ({ operation }: TurnArtifact) => operation === 'modify' || operation === 'delete'

/**
 * Gathers the files of one turn: the first mention of a path makes its record. Agents read a file before
 * they change it, so to have been read settles nothing.
 */
export function createArtifactCollector() {
  const byKey = new Map<string, TurnArtifact>()

  function add(artifact: TurnArtifact): void {
    const key = normalizeArtifactPath(artifact.path)
    const known = byKey.get(key)
    const isOutdone = known?.operation === 'view' && isChange(artifact)
    if (key && (!known || isOutdone)) byKey.set(key, artifact)
  }

  return {
    add,

    /** A name in the answer confirms a file that was only looked at, and adds one that no call named. */
    addFromText(token: string): void {
      const key = normalizeArtifactPath(token)
      const found = [...byKey].find(([known]) => `/${known}`.endsWith(`/${key}`))?.[1]
      if (!found) add(createArtifact(token, { operation: 'create', source: 'text-fallback' }))
      else if (!found.operation || found.operation === 'view')
        Object.assign(found, { operation: 'create', source: 'text-fallback' })
    },

    list: () => [...byKey.values()],
  }
}
