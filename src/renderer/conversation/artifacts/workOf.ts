import {
  isArtifactNoisePath,
  isPlausibleArtifactName,
  isWorkspaceScopedPath,
  normalizeArtifactPath,
  SANDBOX_WORKSPACE_DIR,
} from '../../../shared/artifactPaths'
import type { ChatTurn } from '../chatTurn'
import { BASE_ARTIFACT_EXTS } from './textPathExtensions'
import { answerOf, readNames } from './turnEvidence'

const DOCUMENT_IN_OUT_RE = new RegExp(`^out/(.*\\.(?:${BASE_ARTIFACT_EXTS.join('|')}))$`, 'i')

/** What tools leave behind. Builds go to `out`, and so does many a document that the agent speaks of. */
export function isLeftover(path: string, isNamed: (path: string) => boolean): boolean {
  const key = normalizeArtifactPath(path)
  const document = DOCUMENT_IN_OUT_RE.exec(key)?.[1]
  return isArtifactNoisePath(document && isNamed(key) ? document : key)
}

/** What the user sends along lies there. */
export const isUpload = (path: string): boolean =>
  normalizeArtifactPath(path).startsWith('attachments/')

/** Tells which files can be results of a turn. */
export function workOf(turn: ChatTurn): (path: string) => boolean {
  const { names } = readNames(answerOf(turn))
  return (path) =>
    path !== SANDBOX_WORKSPACE_DIR &&
    isWorkspaceScopedPath(path) &&
    isPlausibleArtifactName(normalizeArtifactPath(path)) &&
    !isLeftover(path, names)
}
