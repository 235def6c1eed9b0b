import { fileNameOf, normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ChatTurn, ToolCallBlockRecord, TurnArtifact } from '../chatTurn'
import { debugLog } from '../diagnostics/debugLog'
import { firstText, outputOf } from './toolCallFields'

const asText = (value: unknown) =>
  typeof value === 'string' ? value : (JSON.stringify(value) ?? '')

const namedByCall = (call: ToolCallBlockRecord): string[] => [
  asText(call.rawInput),
  ...call.locations.map(({ path }) => path),
  ...call.contents.map((item) => (item.type === 'diff' ? item.path : '')),
  firstText(outputOf(call), ['path']) ?? '',
]

const saidInTurn = ({ blocks }: ChatTurn): string =>
  blocks
    .flatMap((block) => {
      if (block.type === 'text') return block.content
      return block.type === 'tool_call' ? namedByCall(block) : []
    })
    .join('\n')
    .toLowerCase()

/** Announcements go to all conversations of a sandbox; a turn keeps those of the files that it names. */
export function filterArtifactsByTurnEvidence(
  artifacts: TurnArtifact[],
  turn: ChatTurn,
): TurnArtifact[] {
  if (!artifacts.some(({ source }) => source === 'broadcast')) return artifacts
  const evidence = saidInTurn(turn)
  const isNamed = ({ path }: TurnArtifact) =>
    evidence.includes(fileNameOf(normalizeArtifactPath(path)).toLowerCase())
  const kept = artifacts.filter((one) => one.source !== 'broadcast' || isNamed(one))
  if (kept.length < artifacts.length)
    debugLog('artifact', '[Corvale][产物过滤] 广播产物归属校验', () => ({
      turnId: turn.id,
      kept: kept.map(({ path }) => path),
      dropped: artifacts.filter((one) => !kept.includes(one)).map(({ path }) => path),
    }))
  return kept
}
