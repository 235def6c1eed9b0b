/** What a stream would have said in place of this JSON or text. */
export function toStreamPayload(text: string): string {
  let reply: any
  try {
    reply = JSON.parse(text)
  } catch {
    return text
  }
  const payload = reply?.data || reply
  return JSON.stringify({
    code: reply?.code ?? 0,
    data: {
      conversation_id: payload?.conversation_id || payload?.request_id || '',
      content: payload?.content,
      stop: true,
      is_final: true,
    },
  })
}
