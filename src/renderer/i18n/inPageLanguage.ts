import { i18n } from '.'
import sentences from './catalogues/en-US/host.json'

const CHINESE = /\p{Script=Han}/u

/** Finds a sentence wherever it stands in a text; what is in braces may be anything. */
function patternOf(sentence: string): RegExp {
  const literal = sentence.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`)
  return new RegExp(literal.replace(/\\\{(\w+)\\\}/g, '(?<$1>.+?)'), 'g')
}

/** The longest first, since some are part of others. */
const known = Object.entries(sentences)
  .toSorted(([one], [other]) => other.length - one.length)
  .map(([chinese, english]) => ({
    pattern: patternOf(chinese),
    replacement: english.replace(/\{(\w+)\}/g, '$<$1>'),
  }))

const PUNCTUATION: Record<string, string> = { '（': ' (', '）': ')', '：': ': ', '，': ', ' }

/** Only once nothing Chinese is left, such as a file's name, to which it may belong. */
const inAscii = (text: string) =>
  CHINESE.test(text) ? text : text.replace(/[（）：，]/g, (mark) => PUNCTUATION[mark])

/**
 * Failures come from the host as Chinese sentences, by which rules and stored conversations know them.
 * This is how the user reads them; what nobody has translated stays as it is.
 */
export function inPageLanguage(text: string): string {
  if (i18n.global.locale.value === 'zh-CN' || !CHINESE.test(text)) return text
  const translate = (shown: string, { pattern, replacement }: (typeof known)[number]) =>
    shown.replace(pattern, replacement)
  return inAscii(known.reduce(translate, text))
}
