import type { ChatMessage } from './chatShell'

const KEEP_RECENT_PAIRS = 3
const SUMMARY_MAX_CHARS = 3000
const MESSAGE_MAX_CHARS = 150

function toLine({ role, content }: ChatMessage): string {
  const text = content.replace(/\s+/g, ' ').trim().slice(0, MESSAGE_MAX_CHARS)
  const rest = content.length > MESSAGE_MAX_CHARS ? '...' : ''
  return `[${role === 'user' ? '用户' : '助手'}]: ${text}${rest}`
}

/** The older messages cut down to a line each; the latest ones stay as they are. */
export function buildContextSummary(messages: ChatMessage[]) {
  const older = messages.slice(0, -2 * KEEP_RECENT_PAIRS)
  const lines: string[] = []
  let length = 0
  for (const line of older.map(toLine)) {
    length += line.length
    if (length > SUMMARY_MAX_CHARS) {
      lines.push(`... (省略了更早的 ${older.length - lines.length} 条消息)`)
      break
    }
    lines.push(line)
  }
  return { summary: lines.join('\n'), compressedCount: older.length }
}

/** Stands in front of the first prompt of the fresh session. */
export const buildCompressedContextPrefix = (summary?: string): string =>
  summary
    ? `<compressed_context>
以下是之前对话的浓缩摘要（原始消息已被压缩以节省上下文空间）。
请基于这些上下文继续回答，不要提及"上下文被压缩"这件事。

${summary}
</compressed_context>

`
    : ''
