/** How large texts come and go without holding up the page. */
export interface LargeTexts {
  /** Sends one whole, or in pieces if it is large. What follows waits until it is through. */
  send(text: string): void
  /** The value that an address answers with, as JSON. */
  fetchValue(address: string): Promise<unknown>
}

/** Runs before the page's own scripts, as text: it may use nothing from outside its body. */
export function largeTexts(
  post: (text: string) => void,
  toPiece: (text: string, isLast: boolean) => string,
): LargeTexts {
  const PIECE_LENGTH = 256 * 1024
  const { parse } = JSON
  const load = fetch.bind(window)
  /** Lets the page work on something else. Timers would take a second each once the window is hidden. */
  const pause = () =>
    new Promise((resolve) => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = resolve
      port2.postMessage(0)
    })
  const outbox: string[] = []

  async function sendPieces(text: string): Promise<void> {
    for (let start = 0; start < text.length; start += PIECE_LENGTH) {
      await pause()
      const end = start + PIECE_LENGTH
      post(toPiece(text.slice(start, end), end >= text.length))
    }
  }

  return {
    async send(text) {
      if (outbox.push(text) > 1) return
      for (; outbox.length > 0; outbox.shift())
        if (outbox[0]!.length > PIECE_LENGTH) await sendPieces(outbox[0]!)
        else post(outbox[0]!)
    },

    async fetchValue(address) {
      const reader = (await load(address)).body!.getReader()
      const decoder = new TextDecoder()
      const parts: string[] = []
      for (let part = await reader.read(); !part.done; part = await reader.read())
        parts.push(decoder.decode(part.value, { stream: true }))
      const text = parts.join('')
      await pause()
      const value: unknown = parse(text)
      await pause()
      return value
    },
  }
}
