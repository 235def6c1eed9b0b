import { isNode, MESSAGE_KEYS } from './errorNodes'

const IPC_PREFIX_RE = /Error invoking remote method '[^']+':\s*(?:Error:\s*)?/
const ERROR_WRAPPER_RE = /^(?:[A-Za-z]*Error|Exception):\s*/

/** The readable text of any failure, without looking into nested ones. */
export function extractErrorText(error: unknown): string {
  if (error === null || error === undefined) return ''
  if (!isNode(error)) return String(error).trim()
  const texts = MESSAGE_KEYS.map((key) => error[key])
  return (
    texts.find((text): text is string => typeof text === 'string' && text.trim() !== '')?.trim() ??
    ''
  )
}

/** Takes off what the request channel puts before the message of a failed request. */
export function stripIpcErrorPrefix(message: string): string {
  const match = IPC_PREFIX_RE.exec(message)
  return (match ? message.slice(match.index + match[0].length) : message).trim()
}

/** Takes off up to three leading wrappers such as "TypeError: ". */
export function stripErrorWrappers(message: string): string {
  let text = message
  for (let count = 0; count < 3 && ERROR_WRAPPER_RE.test(text); count++)
    text = text.replace(ERROR_WRAPPER_RE, '').trim()
  return text
}
