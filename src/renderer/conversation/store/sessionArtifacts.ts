import {
  fileNameOf,
  isArtifactNoisePath,
  isPlausibleArtifactName,
  isWorkspaceScopedPath,
  normalizeArtifactPath,
} from '../../../shared/artifactPaths'
import { isUserUploadArtifact } from '../artifacts'
import { findArtifact, forgetArtifactIndex } from '../artifacts/artifactIndex'
import { createArtifact } from '../artifacts/artifactRecord'
import type { ChatTurn, TurnArtifact } from '../chatTurn'
import { debugLog } from '../diagnostics/debugLog'
import type { Frame } from './frame'
import type { ConversationState } from './state'
import { fieldsOf, textOf } from './wire'

/** A file that became known otherwise than by the turn's own tool calls. */
export type FoundArtifact = Pick<TurnArtifact, 'path'> & Partial<TurnArtifact>

/** One file told of twice: the fuller path and the stronger operation stand. */
function mergeInto(
  { artifacts }: ChatTurn,
  known: TurnArtifact,
  { path, name, operation }: FoundArtifact,
): void {
  if (!normalizeArtifactPath(known.path).includes('/') && path.includes('/')) {
    known.path = path
    known.name = name || known.name
    forgetArtifactIndex(artifacts)
  }
  if (known.operation === 'create' && operation === 'modify') known.operation = 'modify'
  if (known.operation === 'view' && operation) known.operation = operation
}

/** A recorded name without a folder may mean the file in any of them. */
const means = (recorded: string, path: string) =>
  normalizeArtifactPath(recorded) === path ||
  (!recorded.includes('/') && path.endsWith(`/${recorded}`))

function removeWhere(turn: ChatTurn, isGone: (path: string) => boolean): number {
  const kept = turn.artifacts.filter(({ path }) => !path || !isGone(path))
  const count = turn.artifacts.length - kept.length
  if (count) turn.artifacts = kept
  return count
}

function mergeSessionArtifacts(artifacts: FoundArtifact[], turn?: ChatTurn): void {
  debugLog('artifact', '[MsgStore] files found', () => ({ turnId: turn?.id, artifacts }))
  for (const found of artifacts) {
    const path = normalizeArtifactPath(found.path)
    if (!turn || !path || isUserUploadArtifact(turn, path)) continue
    const known = findArtifact(turn.artifacts, path)
    if (known) mergeInto(turn, known, { ...found, path })
    else turn.artifacts.push({ ...createArtifact(path, {}), ...found, path })
  }
}

/** Keeps the turns' lists of files in step with what is said about the workspace. */
export function createSessionArtifacts({ turns, currentTurn }: ConversationState) {
  /** Deleted since the last turn began, and not written again. */
  const deletedArtifactPaths = new Set<string>()

  const pruneMissingArtifacts = (isMissing: (path: string) => boolean): number =>
    turns.reduce((count, turn) => count + removeWhere(turn, isMissing), 0)

  function addWritten(turn: ChatTurn, path: string, name: string): void {
    const isRead = findArtifact(turn.artifacts, path)?.operation === 'view'
    const operation = isRead ? 'modify' : 'create'
    const { language } = createArtifact(name, {})
    mergeSessionArtifacts([{ name, path, language, operation, source: 'broadcast' }], turn)
  }

  return {
    mergeSessionArtifacts,
    pruneMissingArtifacts,

    handleArtifactBroadcast({ update }: Frame): void {
      const artifact = fieldsOf(update.artifact)
      const uri = textOf(artifact.uri)
      if (!uri || !isWorkspaceScopedPath(uri)) return
      const path = normalizeArtifactPath(uri)
      const name = textOf(artifact.name) ?? fileNameOf(path)
      if (!isPlausibleArtifactName(path) || !isPlausibleArtifactName(name)) return
      if (isArtifactNoisePath(path)) {
        console.debug('[Corvale][产物过滤] 广播命中噪音路径，跳过', { path, name, uri })
        return
      }
      if (update.event === 'deleted') {
        deletedArtifactPaths.add(path)
        pruneMissingArtifacts((recorded) => means(recorded, path))
        return
      }
      deletedArtifactPaths.delete(path)
      if (currentTurn.value) addWritten(currentTurn.value, path, name)
    },

    /** What was deleted while a turn ran is none of its results. */
    dropDeleted: (turn: ChatTurn) =>
      removeWhere(turn, (recorded) =>
        [...deletedArtifactPaths].some((path) => means(recorded, path)),
      ),
    forget: () => deletedArtifactPaths.clear(),
  }
}

export type SessionArtifacts = ReturnType<typeof createSessionArtifacts>
