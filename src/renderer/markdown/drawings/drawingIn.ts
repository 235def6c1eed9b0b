import { disarmHandlers } from '../cleaning/disarmHandlers'

const DATA_RE = /^data:image\/svg\+xml([^,]*),([^#]*)/i
const ESCAPE_RE = /%([\da-f]{2})/gi

const toBytes = (characters: string) =>
  Uint8Array.from(characters, (character) => character.charCodeAt(0))

function decode(address: string): string {
  const [, parameters, payload] = DATA_RE.exec(address) ?? []
  if (payload === undefined) return ''
  const characters = payload.replace(ESCAPE_RE, (_, code: string) =>
    String.fromCharCode(parseInt(code, 16)),
  )
  return new TextDecoder().decode(
    toBytes(/;\s*base64\s*$/i.test(parameters!) ? atob(characters) : characters),
  )
}

export const parseDrawing = (markup: string): Document =>
  new DOMParser().parseFromString(disarmHandlers(markup), 'image/svg+xml')

/** The drawing that an address holds itself; undefined when it holds none that can be read. */
export function drawingIn(address: string): Document | undefined {
  // Written out as the browser takes it, which ignores breaks and blanks in it.
  if (!/^\s*d/i.test(address) || !URL.canParse(address)) return undefined
  try {
    const markup = decode(new URL(address).href)
    return markup ? parseDrawing(markup) : undefined
  } catch {
    return undefined
  }
}
