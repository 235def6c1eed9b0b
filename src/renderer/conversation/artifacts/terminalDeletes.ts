import { isWorkspaceScopedPath, normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ChatTurn, ToolCallBlockRecord, TurnArtifact } from '../chatTurn'
import { artifactsOfCall } from './toolCallArtifacts'
import { isTrustworthyToolCall } from './toolCallContents'
import { asRecord, firstText } from './toolCallFields'
import { isExecution } from './turnWork'

const COMMAND_FIELDS = ['command', 'cmd', 'shellCommand', 'script']

/** The command, its options, and the first file that it is given. */
const RM_RE = /\brm\s+(?:-[a-zA-Z]+\s+)*([^\s;&|<>]+)/g

function removedBy({ title, rawInput }: ToolCallBlockRecord): string[] {
  const command = firstText(asRecord(rawInput), COMMAND_FIELDS) ?? ''
  const text = `${title.replaceAll('`', '')}\n${command}`
  return [...text.matchAll(RM_RE)].map(([, operand]) => operand!)
}

/** The folder in which a command ran is unknown, so a relative name fits below any. */
function isMeant(operand: string, path: string): boolean {
  const removed = normalizeArtifactPath(operand).toLowerCase()
  const file = normalizeArtifactPath(path).toLowerCase()
  if (operand.startsWith('/')) return isWorkspaceScopedPath(operand) && file === removed
  return `/${file}`.endsWith(`/${removed}`)
}

const isWritten = ({ operation }: TurnArtifact) => operation === 'create' || operation === 'modify'

/** What shell commands of a turn removed, unless a later call wrote it again. */
function removedInTurn({ blocks }: ChatTurn): string[] {
  let removed: string[] = []
  for (const call of blocks) {
    if (call.type !== 'tool_call' || !isTrustworthyToolCall(call.status)) continue
    if (isExecution(call)) removed.push(...removedBy(call))
    else if (removed.length > 0) {
      const written = artifactsOfCall(call).filter(isWritten)
      removed = removed.filter((operand) => !written.some(({ path }) => isMeant(operand, path)))
    }
  }
  return removed
}

export function markTerminalDeletedFiles(artifacts: TurnArtifact[], turn: ChatTurn): void {
  const removed = removedInTurn(turn)
  for (const artifact of artifacts)
    if (removed.some((operand) => isMeant(operand, artifact.path))) artifact.operation = 'delete'
}
