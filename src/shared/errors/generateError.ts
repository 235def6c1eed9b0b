/*
 * Turns any failure of a prompt into a category, a reason and a suggestion to show. The error and
 * those nested in it are first boiled down to facts: the joined texts, the first code, the first
 * status and the outer stop reason. The rules then read these facts from top to bottom, and the
 * first that holds supplies the result. Their order is part of their meaning, since one failure
 * can satisfy several, and a rule that always holds ends the list.
 */
import { collectErrorNodes, isNode } from './errorNodes'
import type { ErrorCategory } from './errorCategory'
import { isContextLengthError } from './contextLength'
import { extractRateLimitResetTime, RATE_LIMIT_RE } from './rateLimitReset'
import { isSandboxReadonlyFsError, isSandboxReadonlyFsText } from './readonlySandbox'

/** Why a prompt outside a chat turn failed, and what to do about it. */
export interface GenerateErrorResolution {
  rawMessage: string
  errorType: ErrorCategory
  reason: string
  /**
   * Empty where the reason already says what to do, as for internal_timeout.
   */
  suggestion: string
}

interface Facts {
  error: unknown
  text: string
  code: string
  status: string
  stopReason: string
}

interface Rule {
  when(facts: Facts): boolean
  type: ErrorCategory
  reason: string | ((facts: Facts) => string)
  suggestion: string
}

const MAX_NODES = 21
/**
 * The raw text leads, which matters for the rule that looks at how the joined text begins.
 */
const TEXT_KEYS = ['_rawMessage', 'message', 'msg', 'reason', 'description']

const TRY_LATER = '请稍后重试，或刷新页面重新进入（沙箱服务可能暂时不可用）'

/**
 * Goes through the outer error first and, within each error, through the keys in their order. Only
 * null and undefined are passed over, so a code of 0 or "" ends the search.
 */
const firstOf = (error: unknown, ...keys: string[]): unknown =>
  collectErrorNodes(error, MAX_NODES)
    .map((node) => keys.map((key) => node[key]).find((value) => value != null))
    .find((value) => value != null)

const extractErrorCode = (error: unknown) => firstOf(error, '_acpErrorCode', 'code')

const extractErrorStatus = (error: unknown) => firstOf(error, 'status', 'statusCode')

/** Every different text of an error and of those inside it. */
function extractErrorMessage(error: unknown): string {
  if (!error) return ''
  if (typeof error === 'string') return error
  const texts = collectErrorNodes(error, MAX_NODES).flatMap((node) =>
    TEXT_KEYS.map((key) => node[key]).filter((text) => typeof text === 'string' && text !== ''),
  )
  // An error without any text field is turned into a string itself: a thrown 502 becomes "502",
  // which the rule for a leading 5xx then catches.
  return [...new Set(texts)].join('\n') || String(error)
}

const has = (pattern: RegExp) => (facts: Facts) => pattern.test(facts.text)

/** The HTTP status among code and status; the code counts when it is a number. */
const httpStatus = ({ code, status }: Facts) => Number(code) || Number(status) || 0

function connectTimeoutReason({ text }: Facts): string {
  const ms = Number(/timed?\s*out\s*after\s*(\d+)ms/i.exec(text)?.[1] ?? 0)
  // 30000 ms gives 30 seconds; anything under 500 ms rounds to 0, and the reason then leaves the
  // time out, as it does when no time is found.
  const seconds = Math.round(ms / 1000)
  return seconds > 0 ? `建立沙箱连接超时（${seconds}秒）` : '建立沙箱连接超时'
}

function rateLimitReason({ text }: Facts): string {
  const reset = extractRateLimitResetTime(text)
  return `当前模型已达到使用频率上限${reset && `（预计 ${reset} 重置）`}`
}

/** The first rule that holds decides. */
const RULES: Rule[] = [
  {
    when: ({ error, text }) => isSandboxReadonlyFsError(error) || isSandboxReadonlyFsText(text),
    type: 'sandbox_readonly_fs',
    reason: '沙箱磁盘异常（文件系统只读），当前沙箱无法写入',
    suggestion: '新建对话会自动使用新沙箱；若要在当前对话继续，需换新沙箱（本对话历史将无法恢复）',
  },
  {
    // Stands above the 5xx rules, since a gateway failure may wrap this one: "502" with the cause
    // "session not bound" is a lost session.
    when: ({ text, code }) => text.includes('session not bound') || code === '-32603',
    type: 'session_expired',
    reason: '沙箱会话已失效（session not bound）',
    suggestion: '请点击右上角「重新生成」重建会话，系统将自动创建新沙箱',
  },
  {
    // Code 401 outranks a text such as "429 rate limit", so the user is told to sign in and not to
    // wait.
    when: ({ code, status }) => code === '401' || status === '401',
    type: 'api_key_invalid',
    reason: '登录已过期',
    suggestion: '请重新登录后重试',
  },
  {
    when: ({ text, code, status }) =>
      RATE_LIMIT_RE.test(text) || code === '429' || status === '429',
    type: 'rate_limit',
    reason: rateLimitReason,
    suggestion: '请等待限流重置后重试，或切换其他模型',
  },
  {
    when: ({ error, text }) => isContextLengthError(error, text),
    type: 'context_too_long',
    reason: '对话上下文超过模型长度限制',
    suggestion: '建议切换支持更长上下文的模型后重试（如 Deepseek-V4-Pro / Kimi-K2.6）',
  },
  {
    // Only a leading number counts here. "504 upstream timeout" ends at this rule and never gets
    // to the one for timeouts.
    when: ({ text }) => /^5\d{2}\b/.test(text.trim()),
    type: 'sandbox_connect_fail',
    reason: '沙箱服务连接失败',
    suggestion: TRY_LATER,
  },
  {
    when: ({ stopReason, text }) => stopReason === 'refusal' && text !== '',
    type: 'content_refusal',
    reason: '内容审核未通过',
    suggestion: '请修改提问内容后重试（避免包含敏感信息）',
  },
  {
    when: ({ stopReason }) => stopReason === 'max_tokens',
    type: 'max_tokens',
    reason: '回复内容已达模型最大输出长度',
    suggestion: '请简化问题或拆分为多次提问后重试',
  },
  {
    when: ({ stopReason }) => stopReason === 'internal_timeout',
    type: 'internal_error',
    reason: '对话异常结束（internal_timeout），请点击右上角「重新生成」',
    suggestion: '',
  },
  {
    when: (facts) =>
      facts.code === '-32099' || has(/initialization\s+failed|initialize\s+failed/i)(facts),
    type: 'sandbox_connect_fail',
    reason: '沙箱连接失败',
    suggestion: TRY_LATER,
  },
  {
    // Code "ECONNRESET" with status "502" gives 502, as a code in words is not a number.
    when: (facts) => httpStatus(facts) >= 500 && httpStatus(facts) <= 599,
    type: 'sandbox_connect_fail',
    reason: (facts) => `沙箱服务连接失败（HTTP ${httpStatus(facts)}）`,
    suggestion: TRY_LATER,
  },
  {
    when: has(/\b5\d{2}\b/),
    type: 'sandbox_connect_fail',
    reason: '沙箱服务连接失败',
    suggestion: TRY_LATER,
  },
  {
    when: has(/timeout|超时|timed?\s*out/i),
    type: 'sandbox_timeout',
    reason: connectTimeoutReason,
    suggestion: '请检查网络连接后重试',
  },
  {
    // The word "unavailable" alone is enough here, so the 5xx rules must come first to keep "503
    // Service Unavailable" a connection failure.
    when: (facts) =>
      facts.code === '404' ||
      facts.status === '404' ||
      has(/sandbox\s+not\s+found|runtime\s+not\s+found|已被回收|unavailable|does\s+not\s+exist/i)(
        facts,
      ),
    type: 'session_expired',
    reason: '沙箱已被回收或不存在',
    suggestion: '请点击右上角「重新生成」创建新沙箱，系统将自动分配新环境',
  },
  {
    when: has(/quota\s+exceeded|资源不足|too\s+many\s+runtimes/i),
    type: 'sandbox_connect_fail',
    reason: '沙箱资源配额不足',
    suggestion: '请稍后重试，或清除多余的沙箱资源后刷新页面',
  },
  {
    when: has(/connection\s+(?:closed|not\s+found)/i),
    type: 'connection_closed',
    reason: '连接已断开（connection closed），请检查网络连接后重试',
    suggestion: '请重试',
  },
  {
    when: has(
      /failed\s+to\s+fetch|network\s*error|ENOTFOUND|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ERR_CONNECTION|eof/i,
    ),
    type: 'sandbox_connect_fail',
    reason: '网络连接异常',
    suggestion: '请检查网络连接后刷新页面重试',
  },
  {
    when: has(
      /IMAGE_TYPE_MISMATCH|IMAGE_INVALID|declared image type does not match|does not match its bytes/i,
    ),
    type: 'internal_error',
    reason: '图片格式无法识别，或图片内容与文件类型不符',
    suggestion: '请重新上传该图片（支持 PNG / JPG / WebP / GIF）后重试',
  },
  { when: () => true, type: 'unknown', reason: '对话出现未知错误', suggestion: '请重试' },
]

export function resolveGenerateError(error: unknown): GenerateErrorResolution {
  // Unlike code and status, the stop reason is read from the outer error alone.
  const own = isNode(error) ? (error.stopReason ?? error.stop_reason) : ''
  const facts: Facts = {
    error,
    text: extractErrorMessage(error),
    code: String(extractErrorCode(error) ?? ''),
    status: String(extractErrorStatus(error) ?? ''),
    stopReason: String(own ?? ''),
  }
  // The last rule holds for everything, so a rule is always found; one added below it would never
  // be reached.
  const { type, reason, suggestion } = RULES.find((rule) => rule.when(facts))!
  return {
    rawMessage: facts.text,
    errorType: type,
    reason: typeof reason === 'string' ? reason : reason(facts),
    suggestion,
  }
}
