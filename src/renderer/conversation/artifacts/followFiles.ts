import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ChatTurn } from '../chatTurn'
import { confirmed } from './artifactRecord'
import type { WorkspaceListing } from './workspaceListing'

/**
 * Puts the turns' records right by what the workspace has: files that were moved are followed, names out
 * of an answer that no other record tells more of stand for their files, and what is gone goes, unless
 * its whole sandbox did: then a copy is left of it.
 */
export function followFiles(
  turns: ChatTurn[],
  listing: WorkspaceListing,
  { before, sessionId }: { before?: WorkspaceListing; sessionId?: string } = {},
): boolean {
  const taken = new Set(
    turns.flatMap(({ artifacts }) => artifacts.map(({ path }) => normalizeArtifactPath(path))),
  )
  /** Since a file stood beside all these, it has gone to none of them. */
  const stoodThere = new Set([...taken, ...(before?.byKey.keys() ?? [])])
  let hasChanged = false
  for (const turn of turns) {
    const isSameSandbox = turn.sessionId === sessionId
    let isLeftBehind = false
    const followed = turn.artifacts.flatMap((artifact) => {
      const others = before?.has(artifact.path) ? stoodThere : taken
      const file = listing.match(artifact.path, artifact, others)
      if (!file) {
        if (listing.has(artifact.path) !== false) return [artifact]
        const isLost = !isSameSandbox && artifact.size !== undefined
        isLeftBehind ||= isLost
        return isLost ? [artifact] : []
      }
      const isThere = normalizeArtifactPath(file.path) === normalizeArtifactPath(artifact.path)
      const isKnown =
        artifact.source !== 'text-fallback' &&
        artifact.size === file.size &&
        artifact.mtime === file.mtime
      return [isThere && isKnown ? artifact : confirmed(artifact, file)]
    })
    const isSame =
      followed.length === turn.artifacts.length &&
      followed.every((artifact, index) => artifact === turn.artifacts[index])
    if (!isSame) turn.artifacts = followed
    const isSettled = isSameSandbox || isLeftBehind
    if (!isSettled) turn.sessionId = sessionId
    hasChanged ||= !isSame || !isSettled
  }
  return hasChanged
}
