import { sealFormulas } from '../formulas/sealFormulas'
import { extractInlineSvgsAsImageMarkdown } from '../images/inlineSvg'
import { injectThemeVarsToSvg } from '../images/svgThemeVars'
import { outsideCodeSpans } from './outsideCodeSpans'
import { escapeUnknownTags } from './unknownTags'

const EMPTY_LINK_RE = /(^|[^!])\[\]\((https?:\/\/[^)]*)\)/g

/** A link without a text shows its address. */
const fixEmptyMarkdownLinks = (text: string): string => text.replace(EMPTY_LINK_RE, '$1[$2]($2)')

const TARGET_RE = /(?<=\]\()[^\s()<>"'][^()<>"'\n]*(?:\([^()\n]*\)[^()<>"'\n]*)*(?=\))/g

/** The name of a file may hold blanks, where an address would end. */
const encloseFileNames = (text: string): string =>
  text.replace(TARGET_RE, (target) => (/ .*\.\w{2,8}$/.test(target) ? `<${target}>` : target))

const ADDRESS_RE = /https?:\/\/[!-z|~]+/g
const ESCAPED_BRACKETS_RE = /\\([([])([^\\]*)\\([)\]])/g

/** Brackets in an address may be escaped as the formulas' are. */
const unescapeAddresses = (text: string): string =>
  text.replace(ADDRESS_RE, (address) => address.replace(ESCAPED_BRACKETS_RE, '$1$2$3'))

/**
 * Prepares a piece of an agent's text, which holds no code block, for the parser.
 * @param prerender the caller's own changes; like all of them, they leave code as it is
 */
export const processSourceData = (
  source: string,
  prerender: (text: string) => string = (text) => text,
): string =>
  outsideCodeSpans(source, (text) => {
    const drawn = extractInlineSvgsAsImageMarkdown(text, injectThemeVarsToSvg)
    const linked = encloseFileNames(fixEmptyMarkdownLinks(sealFormulas(unescapeAddresses(drawn))))
    return prerender(escapeUnknownTags(linked))
  })
