import type { MarkdownPart } from '../parser/parseBlocks'

/** A picture in the workspace, as agents name it in their text. The group makes `split` keep it. */
export const SANDBOX_IMAGE_PATH_RE =
  /((?:\/workspace\/|\/home\/user\/)[^\s<>"'`]+?\.(?:png|jpe?g|gif|webp|bmp|svg)(?![\w-]))/gi

const CODE_RE = /<(code|pre)\b[^>]*>[\s\S]*?<\/\1>/gi

const pathsIn = (html: string): string[] => html.match(SANDBOX_IMAGE_PATH_RE) ?? []

/** Pictures that a text names in its code alone; they show below the text, since the code stays. */
export function findCodeImages(parts: MarkdownPart[]): string[] {
  const html = parts.filter((part) => part.namesImage).map((part) => part.html)
  const inProse = new Set(html.flatMap((text) => pathsIn(text.replace(CODE_RE, ' '))))
  const inCode = html.flatMap((text) => (text.match(CODE_RE) ?? []).flatMap(pathsIn))
  return [...new Set(inCode)].filter((path) => !inProse.has(path))
}
