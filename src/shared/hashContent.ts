/** 32-bit FNV-1a over the text's code units, in base 36. */
export function hashContent(text: string): string {
  let hash = 2166136261
  for (let index = 0; index < text.length; index++)
    hash = Math.imul(hash ^ text.charCodeAt(index), 16777619)
  return (hash >>> 0).toString(36)
}
