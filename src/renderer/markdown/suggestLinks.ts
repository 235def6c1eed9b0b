// Agents offer further questions as links to "suggest".
export const SUGGEST_HREF = 'suggest'

const SUGGEST_LINK_RE = /\[([^\]\n]*)\]\(\s*suggest\s*\)/g
const SUGGEST_TEXT_PREFIX_RE =
  /^\s*(?:想深入\s*？?\s*→\s*|追问\s*[:：]\s*|问题\s*[:：]\s*|建议\s*[:：]\s*|[QqAa]\s*[:：]\s*)+/

const withoutLeadIns = (text: string) => text.replace(SUGGEST_TEXT_PREFIX_RE, '')

export const isSuggestHref = (href: string | null | undefined): boolean => href === SUGGEST_HREF

export function stripSuggestLinkPrefixes(markdown: string): string {
  if (!markdown?.includes(`](${SUGGEST_HREF})`)) return markdown
  return markdown.replace(SUGGEST_LINK_RE, (link, label: string) => {
    const question = withoutLeadIns(label)
    return question === label ? link : `[${question}](${SUGGEST_HREF})`
  })
}

/** The question that a click on such a link asks. */
export const extractSuggestText = (text: string | null | undefined): string =>
  withoutLeadIns((text ?? '').trim())
