import type { ChatTurn, ToolCallBlockRecord } from '../chatTurn'
import { debugLog } from '../diagnostics/debugLog'
import { createArtifactCollector } from './artifactCollector'
import { recordEdits } from './editRecords'
import { markTerminalDeletedFiles } from './terminalDeletes'
import { extractArtifactPathsFromText } from './textPaths'
import { artifactsOfCall } from './toolCallArtifacts'
import { isTrustworthyToolCall } from './toolCallContents'
import { answerOf, evidenceOf } from './turnEvidence'
import { isUpload, workOf } from './workOf'

const WRITE_EVIDENCE_RE =
  /write|create|save|edit|delete|patch|mkdir|touch|present|execute|defer|bash|shell|terminal|generate|render/i

/** Only a turn that may have written files names new ones in its answer. */
const isWriteEvidence = ({ kind, title, contents }: ToolCallBlockRecord) =>
  kind === 'edit' ||
  kind === 'delete' ||
  WRITE_EVIDENCE_RE.test(title) ||
  contents.some(({ type }) => type === 'diff')

/** Lists on a finished turn which files it made, changed, removed or looked at. */
export function collectArtifacts(turn: ChatTurn): void {
  const calls = turn.blocks.filter(
    (block): block is ToolCallBlockRecord =>
      block.type === 'tool_call' && isTrustworthyToolCall(block.status),
  )
  const collector = createArtifactCollector()
  for (const artifact of [...turn.artifacts, ...calls.flatMap(artifactsOfCall)])
    collector.add(artifact)
  // Once listings have told of the turn's files, names in its answer tell nothing more.
  const readsAnswer = !turn.areFilesKnown && calls.some(isWriteEvidence)
  if (readsAnswer) extractArtifactPathsFromText(answerOf(turn)).forEach(collector.addFromText)

  const found = collector.list()
  found.forEach(recordEdits(calls).attachTo)
  const isWork = workOf(turn)
  const { names } = evidenceOf(turn)
  const results = found.filter(
    ({ path, source, edits }) =>
      isWork(path) &&
      (!isUpload(path) || edits) &&
      // Announcements go to all conversations of a sandbox.
      (source !== 'broadcast' || names(path)),
  )
  debugLog('artifact', '[Corvale][产物过滤] collectArtifacts', () => ({
    turnId: turn.id,
    textFallbackEnabled: readsAnswer,
    kept: results,
    dropped: found.filter((one) => !results.includes(one)),
  }))
  markTerminalDeletedFiles(results, turn)
  turn.artifacts = results
}
