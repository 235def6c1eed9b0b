/*
 * Estimates how much of a model's context a conversation fills, and replaces its older messages
 * with a marker when asked to. `checkNeedCompress` only measures; the caller decides and then
 * calls `compressContext`, which builds the summary, closes the session and shortens the list in
 * place of the old one. The summary is not kept in the conversation: it is handed back, for the
 * caller to put before the next prompt by way of `buildCompressedContextPrefix`.
 */
import { chatShell } from './chatShell'
import { buildCompressedContextPrefix, buildContextSummary } from './contextSummary'
import { estimateConversationTokens, estimateTokenCount, getModelContextLimit } from './tokens'

/**
 * With a limit of 128,000 tokens a conversation is due from 89,600 on.
 */
const COMPRESS_THRESHOLD_RATIO = 0.7

/**
 * Error texts are worded in many ways, so a few characters may stand between the words; one match
 * is enough.
 */
const TOO_LONG = [
  /input.{0,10}(length|size).{0,10}too.{0,10}long/i,
  /context.{0,10}(window|length).{0,10}(exceeded|too)/i,
  /maximum.{0,10}context.{0,10}length/i,
  /token.{0,20}(limit|exceed|too)/i,
  /\b400\b.*input.*too.*long/i,
]

/**
 * `success` is false only for a conversation that is not found; having nothing to compress is a
 * success with a count of 0. `remainingCount` includes the marker.
 */
interface Compression {
  success: boolean
  summary: string
  compressedCount: number
  remainingCount: number
}

type SessionHost = { closeSession?: (chatId: string) => Promise<unknown> }

/** Keeps a long conversation of the earlier chat within what its model can read. */
export function createContextCompressor() {
  // Chosen once, when the compressor is created.
  const write = window.LogUtils?.log ?? console.log
  const say = (line: string) => write(`[ContextCompressor] ${line}`)

  /** So that the next prompt starts without the history. */
  async function closeSession(chatId: string): Promise<void> {
    // A host without `closeSession` ends up in the catch as well, since the call on undefined
    // throws; compression goes on either way.
    try {
      await (window.api as SessionHost).closeSession!(chatId)
      say(`已关闭旧 session: ${chatId}`)
    } catch (error) {
      say(`关闭 session 失败（继续压缩）: ${(error as Error).message}`)
    }
  }

  async function compressContext(chatId: string): Promise<Compression> {
    const shell = chatShell()
    const conversation = shell.findConversation?.(chatId)
    if (!conversation) {
      say(`会话不存在: ${chatId}`)
      return { success: false, summary: '', compressedCount: 0, remainingCount: 0 }
    }
    const { summary, compressedCount } = buildContextSummary(conversation.messages)
    const { length } = conversation.messages
    // Six messages or fewer have no older part: the list stays untouched and the session open.
    if (compressedCount === 0) {
      say(`消息数不足，无需压缩: ${chatId}, ${length}`)
      return { success: true, summary, compressedCount, remainingCount: length }
    }
    say(`开始压缩 chatId=${chatId}, 消息数=${length}, 摘要长度=${summary.length}`)
    await closeSession(chatId)
    const content = `[上下文已压缩] 之前的 ${compressedCount} 条消息已被浓缩为摘要，以节省上下文空间。`
    // Messages that came meanwhile stay.
    const recent = conversation.messages.slice(compressedCount)
    conversation.messages = [{ role: 'assistant', content, time: Date.now() }, ...recent]
    shell.saveConversations?.()
    const remainingCount = conversation.messages.length
    say(`压缩完成 chatId=${chatId}, 压缩=${compressedCount}, 剩余=${remainingCount}`)
    return { success: true, summary, compressedCount, remainingCount }
  }

  return {
    estimateTokenCount,
    estimateConversationTokens,
    getModelContextLimit,
    checkNeedCompress(chatId: string, modelId: string) {
      const messages = chatShell().getConversationMessages?.(chatId)
      // A conversation without a list counts as 0 tokens and so is never due.
      const currentTokens = estimateConversationTokens(messages)
      const contextLimit = getModelContextLimit(modelId)
      const ratio = currentTokens / contextLimit
      return { needCompress: ratio >= COMPRESS_THRESHOLD_RATIO, currentTokens, contextLimit, ratio }
    },
    compressContext,
    buildCompressedContextPrefix,
    isContextTooLongError: (text?: string) => TOO_LONG.some((pattern) => pattern.test(text ?? '')),
  }
}
