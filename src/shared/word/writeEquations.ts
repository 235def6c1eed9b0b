/** What a field is made of, which may stand in several parts. */
export const INSTRUCTION_RE = /<w:instrText(?:\s[^<>]*)?>([^<]*)<\/w:instrText>/g

const BEGIN = 'w:fldCharType="begin"'
const END = 'w:fldCharType="end"'
/** With how its signs are to look. */
const EQUATION_RE = /^\s*eq\s+(?:\\\*\s*(?:"[^"]*"|[^\s"]+)\s*)*/i
/** More than people write into one. */
const MAX_LENGTH = 500
const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹'
const CIRCLED = ' ①②③④⑤⑥⑦⑧⑨⑩⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳'

/** In brackets that aren't taken for those of what is still to be read. */
const bracket = (text: string) => `\u27ee${text}\u27ef`
const term = (text: string) => (/^[\w√]*$/.test(text) ? text : bracket(text))

/** Fractions, roots, signs in a circle, phonetic guides, and whatever else only moves its signs. */
const FORMS: [RegExp, (part: string, ...inner: string[]) => string][] = [
  [/\\f *\(([^(),]*),([^(),]*)\)/i, (_, above, below) => `${term(above!)}/${term(below!)}`],
  [
    /\\r *\((?:([^(),]*),)?([^(),]*)\)/i,
    (_, degree, base) => `${RAISED[Number(degree)] ?? ''}√${term(base!)}`,
  ],
  [/\\o *\\ac *\([○〇] *, *([^(),]*)\)/i, (_, sign) => CIRCLED[Number(sign)] ?? sign!],
  [
    /\\o *\\ad *\( *\\s *\\up *\d* *\(([^()]*)\) *, *([^()]*)\)/i,
    (_, guide, word) => word + bracket(guide!),
  ],
  [/(?:\\[^\\()]*)+\(([^()]*)\)/, (_, text) => text!],
]

function solve(equation: string): string {
  const form = FORMS.find(([pattern]) => pattern.test(equation))
  if (form) return solve(equation.replace(...form))
  return equation.replaceAll('\u27ee', '(').replaceAll('\u27ef', ')')
}

/** How such a field reads; undefined for others. */
export const readEquation = (code: string): string | undefined =>
  code.length <= MAX_LENGTH && EQUATION_RE.test(code)
    ? solve(code.replace(EQUATION_RE, ''))
    : undefined

function writeEquation(field: string): string {
  const end = field.indexOf(END)
  const made = field.slice(0, end)
  const code = Array.from(made.matchAll(INSTRUCTION_RE), ([, part]) => part).join('')
  const text = end < 0 ? undefined : readEquation(code)
  if (text === undefined) return field
  const [first] = made.match(INSTRUCTION_RE)!
  return made.replace(first, () => `<w:t>${text}</w:t>`) + field.slice(end)
}

/** Fields in which older documents place signs above, below and around others. Nothing is saved of how they look. */
export function writeEquations(markup: string): string {
  const [start = '', ...fields] = markup.split(BEGIN)
  return [start, ...fields.map(writeEquation)].join(BEGIN)
}
