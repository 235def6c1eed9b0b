/** A failure that others tell by its code. */
export const codedError = (code: string, message: string, cause?: unknown): Error =>
  Object.assign(new Error(message, { cause }), { code })

export const codeOf = (error: unknown): unknown => (error as { code?: unknown } | undefined)?.code
