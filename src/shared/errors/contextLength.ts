/** How the backend refuses a conversation that is longer than the model accepts. */
const CTX_LEN_TEXT = '400 input length too long'

export function isContextLengthError(error?: unknown, text?: string): boolean {
  const message = (error as { message?: unknown } | null | undefined)?.message
  return `${typeof message === 'string' ? message : ''}\n${text ?? ''}`.includes(CTX_LEN_TEXT)
}
