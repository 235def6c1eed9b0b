import {
  fileNameOf,
  isPlausibleArtifactName,
  isWorkspaceScopedPath,
  normalizeArtifactPath,
} from '../../../shared/artifactPaths'
import { findArtifact } from '../artifacts/artifactIndex'
import { createArtifact } from '../artifacts/artifactRecord'
import { isLeftover, isUpload } from '../artifacts/workOf'
import type { ChatTurn, TurnArtifact } from '../chatTurn'
import { debugLog } from '../diagnostics/debugLog'
import type { Frame } from './frame'
import type { ConversationState } from './state'
import { fieldsOf, textOf } from './wire'

/** A file that became known otherwise than by the turn's own tool calls. */
export type FoundArtifact = Pick<TurnArtifact, 'path'> & Partial<TurnArtifact>

/** One file told of twice: what was changed is more than new, and what was written is no longer removed. */
function mergeInto(known: TurnArtifact, { operation, source }: FoundArtifact): void {
  const isLooseEnd = known.operation === 'view' || known.operation === 'delete'
  if (operation && (isLooseEnd || operation === 'modify')) known.operation = operation
  if (known.source === 'text-fallback') known.source = source
}

function drop(turn: ChatTurn, gone: ReadonlySet<string>): void {
  const kept = turn.artifacts.filter(({ path }) => !gone.has(normalizeArtifactPath(path)))
  if (kept.length < turn.artifacts.length) turn.artifacts = kept
}

function mergeSessionArtifacts(artifacts: FoundArtifact[], turn?: ChatTurn): void {
  debugLog('artifact', '[MsgStore] files found', () => ({ turnId: turn?.id, artifacts }))
  for (const found of artifacts) {
    const path = normalizeArtifactPath(found.path)
    if (!turn || !path || isUpload(path)) continue
    const known = findArtifact(turn.artifacts, path)
    if (known) mergeInto(known, found)
    else turn.artifacts.push({ ...createArtifact(path, {}), ...found, path })
  }
}

/** Keeps the turns' lists of files in step with what is said about the workspace. */
export function createSessionArtifacts({ turns, currentTurn }: ConversationState) {
  /** Deleted since the last turn began, and not written again. */
  const deletedArtifactPaths = new Set<string>()

  const dropFile = (path: string) => turns.forEach((turn) => drop(turn, new Set([path])))

  function addWritten(turn: ChatTurn, path: string, name: string): void {
    const isRead = findArtifact(turn.artifacts, path)?.operation === 'view'
    const operation = isRead ? 'modify' : 'create'
    const { language } = createArtifact(name, {})
    mergeSessionArtifacts([{ name, path, language, operation, source: 'broadcast' }], turn)
  }

  return {
    mergeSessionArtifacts,
    /** There is no such file. */
    dropFile,

    handleArtifactBroadcast({ update }: Frame): void {
      const artifact = fieldsOf(update.artifact)
      const uri = textOf(artifact.uri)
      if (!uri || !isWorkspaceScopedPath(uri)) return
      const path = normalizeArtifactPath(uri)
      const name = textOf(artifact.name) ?? fileNameOf(path)
      if (!isPlausibleArtifactName(path) || !isPlausibleArtifactName(name)) return
      if (isLeftover(path, () => true)) {
        console.debug('[Corvale][产物过滤] 广播命中噪音路径，跳过', { path, name, uri })
        return
      }
      if (update.event === 'deleted') {
        deletedArtifactPaths.add(path)
        dropFile(path)
        return
      }
      deletedArtifactPaths.delete(path)
      if (currentTurn.value) addWritten(currentTurn.value, path, name)
    },

    /** What was deleted while a turn ran is none of its results. */
    dropDeleted: (turn: ChatTurn) => drop(turn, deletedArtifactPaths),
    forget: () => deletedArtifactPaths.clear(),
  }
}

export type SessionArtifacts = ReturnType<typeof createSessionArtifacts>
