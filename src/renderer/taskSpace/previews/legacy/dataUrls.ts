const MARKER = 'base64,'

/** The payload's bytes from its start; nothing when there is none that can be read. */
function decode(payload: string): Uint8Array<ArrayBuffer> | undefined {
  try {
    return Uint8Array.from(atob(payload), (character) => character.charCodeAt(0))
  } catch {
    return undefined
  }
}

export function dataUrlToBytes(dataUrl = ''): Uint8Array<ArrayBuffer> | undefined {
  const at = dataUrl.indexOf(MARKER)
  return at < 0 ? undefined : decode(dataUrl.slice(at + MARKER.length))
}
