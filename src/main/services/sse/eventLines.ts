/** Lines as they arrive; a last one without an end counts too. */
async function* readLines(body: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder()
  let rest = ''
  for await (const chunk of body) {
    const lines = (rest + decoder.decode(chunk, { stream: true })).split('\n')
    rest = lines.pop()!
    yield* lines
  }
  yield rest + decoder.decode()
}

/** The payload of each data line by itself; events are not put together. */
export async function* readDataLines(body: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  for await (const line of readLines(body)) {
    const payload = /^data:(.*)$/s.exec(line.trim())?.[1]?.trim()
    if (payload) yield payload
  }
}
