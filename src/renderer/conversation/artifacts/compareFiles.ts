import { fileNameOf, normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ArtifactOperation, ChatTurn, TurnArtifact } from '../chatTurn'
import { createArtifact } from './artifactRecord'
import { isMade } from './madeFiles'
import { groupByFile } from './mergeArtifacts'
import { evidenceOf } from './turnEvidence'
import { hasSilentWork } from './turnWork'
import { workOf } from './workOf'
import type { ListedFile, WorkspaceListing } from './workspaceListing'

type Changes = Map<string, ArtifactOperation>

/** The program writes it for the agent. */
const INSTRUCTIONS = 'AGENTS.md'

/** What is new or written anew. A listing that was cut short proves no file new. */
function changesBetween(before: WorkspaceListing, after: WorkspaceListing): Changes {
  const changes: Changes = new Map()
  for (const [key, { size, mtime }] of after.byKey) {
    const earlier = before.byKey.get(key)
    if (!earlier && before.has(key) === false) changes.set(key, 'create')
    if (earlier && (earlier.size !== size || earlier.mtime !== mtime)) changes.set(key, 'modify')
  }
  changes.delete(INSTRUCTIONS)
  return changes
}

/** A record of a file that is known to be there. */
const confirmed = (artifact: TurnArtifact, { path, size }: ListedFile): TurnArtifact => ({
  ...artifact,
  path,
  name: fileNameOf(path),
  source: undefined,
  size,
})

export interface Comparison {
  before: WorkspaceListing
  after: WorkspaceListing
  /** Other conversations write into the same workspace. */
  isShared: boolean
}

/**
 * Puts right what a turn told of its files, by the listings before and after it, and adds what it didn't
 * tell.
 */
export function compareFiles(
  turn: ChatTurn,
  { before, after, isShared }: Comparison,
): TurnArtifact[] {
  const changes = changesBetween(before, after)
  // What the user saved meanwhile is none of a turn's work that tells of all its files.
  const isSilent = hasSilentWork(turn)
  const told = turn.artifacts.flatMap((artifact) => {
    const file = after.match(artifact.path)
    const key = normalizeArtifactPath(file?.path ?? artifact.path)
    const operation = isSilent || isMade(artifact) ? changes.get(key) : undefined
    changes.delete(key)
    if (file && operation) return [{ ...confirmed(artifact, file), operation }]
    return artifact.source === 'text-fallback' && before.has(key) !== null ? [] : [artifact]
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

/**
 * Puts the turns' records right by what the workspace has: files that were moved are followed, names out
 * of an answer that no other record tells more of stand for their files, and what is gone goes.
 */
export function followFiles(turns: ChatTurn[], listing: WorkspaceListing): boolean {
  const taken = new Set(
    turns.flatMap(({ artifacts }) => artifacts.map(({ path }) => normalizeArtifactPath(path))),
  )
  let hasChanged = false
  for (const turn of turns) {
    const followed = turn.artifacts.flatMap((artifact) => {
      const file = listing.match(artifact.path, artifact.size, taken)
      if (!file) return listing.has(artifact.path) === false ? [] : [artifact]
      const isThere = normalizeArtifactPath(file.path) === normalizeArtifactPath(artifact.path)
      const isKnown = artifact.source !== 'text-fallback' && artifact.size === file.size
      return [isThere && isKnown ? artifact : confirmed(artifact, file)]
    })
    const isSame =
      followed.length === turn.artifacts.length &&
      followed.every((artifact, index) => artifact === turn.artifacts[index])
    if (!isSame) turn.artifacts = followed
    hasChanged ||= !isSame
  }
  return hasChanged
}
