import { disarmHandlers } from '../cleaning/disarmHandlers'

/** As many arguments as a call takes safely. */
const CHUNK = 32_768

function utf8ToBase64(text: string): string {
  const bytes = new TextEncoder().encode(text)
  let characters = ''
  for (let at = 0; at < bytes.length; at += CHUNK)
    characters += String.fromCharCode(...bytes.subarray(at, at + CHUNK))
  return btoa(characters)
}

export const base64ToUtf8 = (base64: string): string =>
  new TextDecoder().decode(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)))

/** A picture needs the namespace, which markup inside a page may leave out. */
const withNamespace = (svg: string) =>
  /<svg\b[^>]*\sxmlns\s*=/i.test(svg)
    ? svg
    : svg.replace(/<svg\b/i, '$& xmlns="http://www.w3.org/2000/svg"')

export const svgAddress = (svg: string): string =>
  `data:image/svg+xml;base64,${utf8ToBase64(withNamespace(disarmHandlers(svg)))}`
