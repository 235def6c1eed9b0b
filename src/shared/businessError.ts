/** The failure text of a reply's body, wherever the backend put it; empty when it has none. */
export function extractBusinessError(body: unknown): string {
  if (typeof body !== 'object' || !body) return ''
  const reply = body as Record<string, any>
  const texts = [
    reply.error_description,
    typeof reply.error === 'string' ? reply.error : '',
    reply.Response?.Error?.Message,
    reply.Msg,
    reply.msg,
    reply.message,
  ]
  return String(texts.find(Boolean) ?? '')
}
