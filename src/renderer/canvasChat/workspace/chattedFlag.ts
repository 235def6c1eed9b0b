/** Kept for this machine, whoever is signed in. */
const CANVAS_CHATTED_PREFIX = 'corvale:canvas-chatted:'

const keyOf = (canvasId: number) => `${CANVAS_CHATTED_PREFIX}${canvasId}`

export function readCanvasChatted(canvasId: number): boolean {
  try {
    return localStorage.getItem(keyOf(canvasId)) === '1'
  } catch {
    return false
  }
}

export function markCanvasChatted(canvasId: number): void {
  try {
    localStorage.setItem(keyOf(canvasId), '1')
  } catch {
    // A full storage only leaves the place of the chat open to choice.
  }
}
