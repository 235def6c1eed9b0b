/*
 * Rewrites the formulas in Office markup as text runs that hold LaTeX between dollar signs. A
 * formula is first parsed into a tree of its m: elements; then write looks up a writer by element
 * name, and the writers call write again for their children until the texts are reached. Nothing
 * is unescaped on the way, so the result can stand in the markup as it is.
 */
import { eachElement } from '../../../src/shared/word/eachElement'

interface Part {
  name: string
  /** Its own sign, or its text; as markup, which it becomes again. */
  value: string
  parts: Part[]
}

/**
 * Matches m: tags alone, each with the text up to the next tag, and catches m:val only as the
 * first attribute. Tags of other namespaces are skipped together with the text behind them.
 */
const TOKEN_RE = /<(\/?)m:(\w+)\b(?:\s+m:val="([^"]*)")?[^<>]*?(\/?)>([^<]*)/g

function parse(markup: string): Part {
  const root: Part = { name: '', value: '', parts: [] }
  // The path from the root to the element being read. A self-closing tag is never pushed, as no
  // closing tag would pop it again.
  const open = [root]
  for (const [, isEnd, name, sign, isEmpty, text] of markup.matchAll(TOKEN_RE)) {
    if (isEnd) open.pop()
    else {
      const part: Part = { name: name!, value: sign ?? text!, parts: [] }
      open.at(-1)?.parts.push(part)
      if (!isEmpty) open.push(part)
    }
  }
  return root
}

const find = ({ parts }: Part, name: string) => parts.find((part) => part.name === name)
const all = ({ parts }: Part, name: string) => parts.filter((part) => part.name === name).map(write)
const own = (part: Part, name: string) => write(find(part, name))
/**
 * A missing or empty script gives an empty string, so no bare _{} is left; a sup that holds 2
 * gives ^{2}.
 */
const raised = (part: Part, sign: string, name: string) => {
  const text = own(part, name)
  return text && `${sign}{${text}}`
}
const scripts = (part: Part) => raised(part, '_', 'sub') + raised(part, '^', 'sup')
/** What its properties say, such as the kind of bracket. */
const signOf = (part: Part, name: string, usual: string) =>
  find(find(part, `${part.name}Pr`) ?? part, name)?.value ?? usual
const rows = (lines: string[]) => `\\begin{matrix}${lines.join(' \\\\ ')}\\end{matrix}`
const withScripts = (part: Part) => own(part, 'e') + scripts(part)
const withMark = (part: Part) => `\\overset{${signOf(part, 'chr', '^')}}{${own(part, 'e')}}`

/** As LaTeX has it, which agents read and write. */
const WRITERS: Record<string, ((part: Part) => string) | undefined> = {
  t: ({ value }) => value,
  f: (part) => `\\frac{${own(part, 'num')}}{${own(part, 'den')}}`,
  rad: (part) => `\\sqrt${own(part, 'deg') && `[${own(part, 'deg')}]`}{${own(part, 'e')}}`,
  sSup: withScripts,
  sSub: withScripts,
  sSubSup: withScripts,
  // The empty group gives the scripts something to hang on, so that they stand before the base.
  sPre: (part) => `{}${scripts(part)}${own(part, 'e')}`,
  nary: (part) => `${signOf(part, 'chr', '∫')}${scripts(part)} ${own(part, 'e')}`,
  func: (part) => `${own(part, 'fName')} ${own(part, 'e')}`,
  limLow: (part) => own(part, 'e') + raised(part, '_', 'lim'),
  limUpp: (part) => own(part, 'e') + raised(part, '^', 'lim'),
  acc: withMark,
  groupChr: withMark,
  bar: (part) => `\\overline{${own(part, 'e')}}`,
  // The usual signs apply only where the element is absent; one with an empty value stays empty,
  // which leaves a side without a bracket. Two e parts, a and b, give (a|b).
  d: (part) =>
    signOf(part, 'begChr', '(') +
    all(part, 'e').join(signOf(part, 'sepChr', '|')) +
    signOf(part, 'endChr', ')'),
  m: (part) => rows(all(part, 'mr')),
  // The ampersand between cells is escaped because the result goes into markup.
  mr: (part) => all(part, 'e').join(' &amp; '),
  eqArr: (part) => rows(all(part, 'e')),
}

function write(part: Part | undefined): string {
  if (!part) return ''
  // An element without a writer, such as the root, gives what its children give, and its own value
  // is dropped.
  return WRITERS[part.name]?.(part) ?? part.parts.map(write).join('')
}

/** Puts the formulas of a document or, with `a`, of slides among its texts. */
export const writeFormulas = (markup: string, kind: 'w' | 'a' = 'w'): string =>
  eachElement(
    markup,
    'm:oMath',
    (formula) => `<${kind}:r><${kind}:t>$${write(parse(formula))}$</${kind}:t></${kind}:r>`,
  ).replace(/<\/?m:oMathPara(?:\s[^<>]*)?>/g, '')
