/** Fields that may hold an error's text, the raw one first. */
export const MESSAGE_KEYS = ['_rawMessage', 'message', 'msg', 'reason', 'description', 'error_msg']

/** Fields that may hold another error. */
const NESTED_KEYS = ['data', 'cause', 'error', 'originalError', 'response', 'rawError']

export type ErrorNode = Record<string, unknown>

export const isNode = (value: unknown): value is ErrorNode =>
  typeof value === 'object' && value !== null

/** An error and the errors inside it, each once, down to three levels. */
export function collectErrorNodes(error: unknown, limit = Infinity): ErrorNode[] {
  const nodes: ErrorNode[] = []
  const visit = (value: unknown, depth: number): void => {
    if (!isNode(value) || depth > 3 || nodes.length >= limit || nodes.includes(value)) return
    nodes.push(value)
    for (const key of NESTED_KEYS) visit(value[key], depth + 1)
  }
  visit(error, 0)
  return nodes
}

/** Whether an error, given as text or as a record, or one inside it satisfies the test. */
export function someErrorText(
  error: unknown,
  isText: (text: string) => boolean,
  isCode: (code: unknown) => boolean,
): boolean {
  if (!error) return false
  if (typeof error === 'string') return isText(error)
  return collectErrorNodes(error).some(
    (node) =>
      isCode(node.code) ||
      MESSAGE_KEYS.some((key) => typeof node[key] === 'string' && isText(node[key])),
  )
}
