// Text that the Markdown parser must carry through untouched, such as a formula, travels as letters and
// digits, which mean nothing to it. The signs around them are private characters.
const [OPEN, CLOSE] = ['\uE0F1', '\uE0F2']
/** Also as an address holds it, where the parser escapes the signs. */
const SEALED_RE = /(?:\uE0F1|%EE%83%B1)([0-9a-f]*)(?:\uE0F2|%EE%83%B2)/g

const unseal = (digits: string) =>
  digits.replace(/[0-9a-f]{4}/g, (code) => String.fromCharCode(Number.parseInt(code, 16)))

export const seal = (text: string): string => {
  const codes = Array.from({ length: text.length }, (_, at) => text.charCodeAt(at))
  return OPEN + codes.map((code) => code.toString(16).padStart(4, '0')).join('') + CLOSE
}

/** The text as it was written. */
export const unsealAll = (text: string): string =>
  text.includes(OPEN) || text.includes('%EE%83%B1')
    ? text.replace(SEALED_RE, (_, digits: string) => unseal(digits))
    : text

/** What was sealed stands at the odd places. */
export const splitAtSealed = (text: string): string[] =>
  text.split(SEALED_RE).map((piece, index) => (index % 2 ? unseal(piece) : piece))
