import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ArtifactOperation, ChatTurn, TurnArtifact } from '../chatTurn'
import { confirmed, createArtifact } from './artifactRecord'
import { isMade } from './madeFiles'
import { groupByFile } from './mergeArtifacts'
import { evidenceOf } from './turnEvidence'
import { hasSilentWork } from './turnWork'
import { isUpload, workOf } from './workOf'
import { createWorkspaceListing } from './workspaceListing'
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

/** Finds the file that a record means. One of another place is what the turn has written, and no other record has. */
function createFinder({ artifacts }: ChatTurn, { after }: Comparison, changes: Changes) {
  const written = createWorkspaceListing(
    [...changes.keys()].map((key) => after.byKey.get(key)!),
    true,
  )
  const taken = new Set(artifacts.map(({ path }) => normalizeArtifactPath(path)))
  return (path: string) =>
    after.byKey.get(normalizeArtifactPath(path)) ?? written.match(path, undefined, taken)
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
  const find = createFinder(turn, comparison, changes)
  const told = turn.artifacts.flatMap((artifact) => {
    const file = find(artifact.path)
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
