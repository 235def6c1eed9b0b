export interface InvokeBlock {
  name: string
  params: Record<string, string>
  /** Its end has arrived. */
  complete: boolean
}

export interface ExtractedInvokes {
  /** The text without the complete invocations. */
  cleanedText: string
  /** In text order; only the last one may be incomplete. */
  invokes: InvokeBlock[]
}

const OPENING = '<invoke'
const CLOSING = '</invoke>'
const INVOKE_OPEN_RE = /<invoke\s+name="([^"]*)"/g
const PARAM_RE = /<parameter\s+name="([^"]*)">([\s\S]*?)<\/parameter>/g

const readParams = (body: string): Record<string, string> =>
  Object.fromEntries([...body.matchAll(PARAM_RE)].map(([, name, value]) => [name, value]))

/** Finds the tool calls that an agent writes into its text. */
export function extractInvokeBlocks(text: string): ExtractedInvokes {
  const invokes: InvokeBlock[] = []
  if (!text?.includes(OPENING)) return { cleanedText: text, invokes }
  let cleanedText = ''
  let position = 0
  const opening = new RegExp(INVOKE_OPEN_RE)
  for (let match = opening.exec(text); match; match = opening.exec(text)) {
    const name = match[1]!
    const end = text.indexOf(CLOSING, opening.lastIndex)
    if (end < 0) {
      invokes.push({ name, params: readParams(text.slice(match.index)), complete: false })
      break
    }
    invokes.push({ name, params: readParams(text.slice(opening.lastIndex, end)), complete: true })
    cleanedText += text.slice(position, match.index)
    position = opening.lastIndex = end + CLOSING.length
  }
  return { cleanedText: cleanedText + text.slice(position), invokes }
}

const UNCLOSED_RE = /<invoke\s+name="/
/** At the end of a growing text the tag itself may still be arriving. */
const ARRIVING_RE = /<invoke(?:\s+(?:name="|[a-z]*=?$)|$)/

/** What is shown of a text: words about the markup stay, an invocation without its end does not. */
export function stripInvokeFragments(text: string, isGrowing: boolean): string {
  if (!text?.includes(OPENING)) return text
  const { cleanedText } = extractInvokeBlocks(text)
  const unclosed = cleanedText.search(isGrowing ? ARRIVING_RE : UNCLOSED_RE)
  return unclosed < 0 ? cleanedText : cleanedText.slice(0, unclosed)
}
