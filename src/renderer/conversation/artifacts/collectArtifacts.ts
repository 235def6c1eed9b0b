import {
  isArtifactNoisePath,
  isPlausibleArtifactName,
  isWorkspaceScopedPath,
  SANDBOX_WORKSPACE_DIR,
} from '../../../shared/artifactPaths'
import type { ChatTurn, ToolCallBlockRecord, TurnArtifact } from '../chatTurn'
import { debugLog } from '../diagnostics/debugLog'
import { createArtifactCollector } from './artifactCollector'
import { recordEdits } from './editRecords'
import { dedupeArtifactsByFile } from './mergeArtifacts'
import { markTerminalDeletedFiles } from './terminalDeletes'
import { extractArtifactPathsFromText } from './textPaths'
import { artifactsOfCall } from './toolCallArtifacts'
import { isTrustworthyToolCall } from './toolCallContents'
import { filterArtifactsByTurnEvidence } from './turnEvidence'
import { isUserUploadArtifact, uploadedNames } from './userUploads'

const WRITE_EVIDENCE_RE =
  /write|create|save|edit|delete|patch|mkdir|touch|present|execute|defer|bash|shell|terminal|generate|render/i

/** Only a turn that may have written files names new ones in its answer. */
const isWriteEvidence = ({ kind, title, contents }: ToolCallBlockRecord) =>
  kind === 'edit' ||
  kind === 'delete' ||
  WRITE_EVIDENCE_RE.test(title) ||
  contents.some(({ type }) => type === 'diff')

const answerOf = ({ blocks }: ChatTurn) =>
  blocks.flatMap((block) => (block.type === 'text' ? block.content : [])).join('\n')

const isResult = ({ path, name }: TurnArtifact) =>
  path !== SANDBOX_WORKSPACE_DIR &&
  isWorkspaceScopedPath(path) &&
  !isArtifactNoisePath(path) &&
  isPlausibleArtifactName(path) &&
  isPlausibleArtifactName(name)

/** Lists on a finished turn which files it made, changed, removed or looked at. */
export function collectArtifacts(turn: ChatTurn): void {
  const calls = turn.blocks.filter(
    (block): block is ToolCallBlockRecord =>
      block.type === 'tool_call' && isTrustworthyToolCall(block.status),
  )
  const collector = createArtifactCollector()
  for (const artifact of [...turn.artifacts, ...calls.flatMap(artifactsOfCall)])
    collector.add(artifact)
  const readsAnswer = calls.some(isWriteEvidence)
  if (readsAnswer) extractArtifactPathsFromText(answerOf(turn)).forEach(collector.addFromText)

  const found = collector.list()
  const results = found.filter((one) => !isUserUploadArtifact(turn, one.path) && isResult(one))
  debugLog('artifact', '[Corvale][产物过滤] collectArtifacts', () => ({
    turnId: turn.id,
    textFallbackEnabled: readsAnswer,
    uploaded: uploadedNames(turn),
    kept: results,
    dropped: found.filter((one) => !results.includes(one)),
  }))

  const artifacts = filterArtifactsByTurnEvidence(dedupeArtifactsByFile(results), turn)
  artifacts.forEach(recordEdits(calls).attachTo)
  markTerminalDeletedFiles(artifacts, turn)
  turn.artifacts = artifacts
}
