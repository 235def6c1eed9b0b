import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ArtifactOperation, ChatTurn, TurnArtifact } from '../chatTurn'
import { confirmed, createArtifact } from './artifactRecord'
import { isMade } from './madeFiles'
import { groupByFile } from './mergeArtifacts'
import { evidenceOf } from './turnEvidence'
import { hasSilentWork } from './turnWork'
import { isUpload, workOf } from './workOf'
import type { WorkspaceListing } from './workspaceListing'

type Changes = Map<string, ArtifactOperation>

/** What the program puts there for the agent. */
const isGiven = (key: string) => key === 'AGENTS.md' || isUpload(key)

interface Comparison {
  /** Unless it could not be listed in time. */
  before?: WorkspaceListing
  /** When the turn began and when the next one did, by the clock that files are written by. */
  since?: number
  until?: number
  after: WorkspaceListing
  /** Other conversations write into the same workspace. */
  isShared: boolean
}

/** What is new or written anew. A listing that was cut short proves no file new, but the time of one may. */
function changesBetween(comparison: Comparison): Changes {
  const { before, after, since = Infinity, until = Infinity } = comparison
  const changes: Changes = new Map()
  for (const [key, { size, mtime = 0 }] of after.byKey) {
    if (isGiven(key) || mtime >= until) continue
    const earlier = before?.byKey.get(key)
    const isNew = before?.has(key) === false || mtime >= since
    if (!earlier && isNew) changes.set(key, 'create')
    if (earlier && (earlier.size !== size || (earlier.mtime ?? 0) !== mtime))
      changes.set(key, 'modify')
  }
  return changes
}

/** Files that no record of another place can mean: they have one of their own, or were there all the time. */
function takenFiles({ artifacts }: ChatTurn, { before, after }: Comparison, changes: Changes) {
  const unchanged = [...after.byKey.keys()].filter(
    (key) => before?.byKey.has(key) !== false && !changes.has(key),
  )
  return new Set([...artifacts.map(({ path }) => normalizeArtifactPath(path)), ...unchanged])
}

/**
 * Puts right what a turn told of its files, by the listings before and after it, and adds what it didn't
 * tell.
 */
export function compareFiles(turn: ChatTurn, comparison: Comparison): TurnArtifact[] {
  const { before, after, isShared } = comparison
  const changes = changesBetween(comparison)
  // What the user saved meanwhile is none of a turn's work that tells of all its files.
  const isSilent = hasSilentWork(turn)
  const taken = takenFiles(turn, comparison, changes)
  const told = turn.artifacts.flatMap((artifact) => {
    const file = after.match(artifact.path, undefined, taken)
    if (!file && after.has(artifact.path) === false) return []
    const key = normalizeArtifactPath(file?.path ?? artifact.path)
    const operation = isSilent || isMade(artifact) ? changes.get(key) : undefined
    changes.delete(key)
    if (file && operation) return [{ ...confirmed(artifact, file), operation }]
    return artifact.source === 'text-fallback' && before?.has(key) !== null ? [] : [artifact]
  })
  const isWork = workOf(turn)
  const { namesPlaceOf } = evidenceOf(turn)
  const found = [...changes].filter(
    ([key]) => isSilent && isWork(key) && (!isShared || namesPlaceOf(key)),
  )
  const silent = found.map(([key, operation]) =>
    confirmed(createArtifact(key, { operation }), after.byKey.get(key)!),
  )
  return groupByFile([...told, ...silent]).map(({ artifact }) => artifact)
}
