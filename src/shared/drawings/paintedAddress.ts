import { isPlainDrawing } from './isPlainDrawing'

/** Runs in pages as text, too: it may use nothing from outside its body. */
export function createPaintedAddress(isPlain: (drawing: string) => boolean) {
  /** Written in any way that the browser reads. */
  const DRAWING = new RegExp(`^[^!-~]*${[...'data:image/svg'].join('[^!-~]*')}`, 'i')
  const READABLE = /^data:image\/svg\+xml(?:;charset=utf-?8|;utf-?8)?(;base64)?,([^#]*)$/i
  /** No longer one is plain. */
  const MAX_READ = 30_000
  /** Browsers load no address of more than 2 MB; for a longer one the host asks. */
  const MAX_SENT = 200_000

  function read(address: string): string {
    const [, isBase64, content = '<'] = READABLE.exec(address) ?? []
    const text = decodeURIComponent(content)
    if (!isBase64) return text
    const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0))
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  }

  function isPlainAddress(address: string): boolean {
    try {
      return address.length < MAX_READ && isPlain(read(address))
    } catch {
      return false
    }
  }

  return (address: string): string => {
    if (!DRAWING.test(address) || isPlainAddress(address)) return address
    const isLong = address.length > MAX_SENT
    const given = isLong ? URL.createObjectURL(new Blob([address])) : address
    return `${location.origin}/drawing?${encodeURIComponent(given)}`
  }
}

/**
 * Where the page finds the picture of a drawing that stands in its address, and could hold up the page; any
 * other address as it is.
 */
export const paintedAddress = createPaintedAddress(isPlainDrawing)

/** Where the page finds it as pixels, so many in a row, which it may read back. */
export function pixelAddress(address: string, width: number): string {
  const painted = paintedAddress(address)
  return painted === address ? address : `${painted}&${width}`
}
