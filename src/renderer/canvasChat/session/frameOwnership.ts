interface FrameInfo {
  mode: string
  sid: string
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

const recordOf = (value: unknown): Record<string, unknown> | undefined =>
  value && typeof value === 'object' ? (value as Record<string, unknown>) : undefined

export function readFrameInfo(frame: unknown): FrameInfo {
  const { _meta, meta, sessionId } = recordOf(frame) ?? {}
  const own = recordOf(_meta)?.['spindrel-ext'] ?? recordOf(meta)?.['spindrel-ext']
  return { mode: textOf(recordOf(own)?.mode), sid: textOf(sessionId) }
}

/** Of a replayed past only foreign frames are refused; a live one has to say whose it is. */
export function isFrameForSession(test: { currentSessionId: string; frame: unknown }): boolean {
  const { mode, sid } = readFrameInfo(test.frame)
  if (!test.currentSessionId) return false
  return sid === test.currentSessionId || (mode === 'history' && !sid)
}
