const MAX_LENGTH = 1000

/** Masked fields: from which length on their ends stay readable, and what a shorter one becomes. */
const MASKED: Record<string, { over: number; short?: string }> = {
  token: { over: 12, short: '****' },
  authorization: { over: 12, short: '****' },
  access_token: { over: 8, short: '****' },
  refresh_token: { over: 8, short: '****' },
  // Short values are results and states, which a log needs.
  code: { over: 8 },
  state: { over: 8 },
}

function mask(name: string, value: unknown): unknown {
  const rule = MASKED[name.toLowerCase()]
  if (!rule || typeof value !== 'string') return value
  if (value.length <= rule.over) return rule.short ?? value
  return `${value.slice(0, 4)}****${value.slice(-4)}`
}

/** JSON for a log line, without secrets and never too long. */
export function safeStringify(value: unknown): string {
  try {
    const text = JSON.stringify(value, mask) ?? ''
    return text.length > MAX_LENGTH ? `${text.slice(0, MAX_LENGTH)}...(truncated)` : text
  } catch {
    return '[stringify error]'
  }
}
