const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '\u00a0': '&nbsp;',
}

/** For the content of elements; quotes stay, so it does not serve for attribute values. */
export const escapeHtml = (text?: string | null): string =>
  String(text ?? '').replace(/[&<>\u00a0]/g, (sign) => ENTITIES[sign]!)

/** Decodes one reference after the other, so that no markup of the text ever becomes an element. */
export function unescapeHtml(text?: string | null): string {
  const decoder = document.createElement('textarea')
  return String(text ?? '').replace(/&(?:#\d+|#x[\da-f]+|[a-z][a-z\d]*);?/gi, (reference) => {
    decoder.innerHTML = reference
    return decoder.value
  })
}
