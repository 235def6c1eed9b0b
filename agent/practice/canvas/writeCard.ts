/*
 * Fills a fixed sample card, a critique or a question, with the names of up to two materials.
 * writeCard picks the language, shortens and quotes the names, and hands them to the template of
 * the wanted kind.
 */
import type { CanvasMessage } from './readCanvasMessage'

type Names = readonly [string, string]

/** In the form that the prompt demands: headings in bold with their number, and nothing around them. */
const CARDS = {
  zh: {
    // Each template has exactly two headings, each alone on its line, which the tests check.
    critique: ([one, other]: Names) =>
      `**1. 主次先分开**\n${one}和${other}一样用力，视线没有入口；让其中一个退后半步。\n\n` +
      '**2. 理由写在旁边**\n给最亮的一处配一句说明。这是练习助手的示例，接入模型后会真正看图点评。',
    question: ([one, other]: Names) =>
      `**1. 如何在${one}保持原样的前提下，让第一次来的人愿意停下来？**\n\n停留由第一眼决定，而不是由说明决定。\n\n` +
      `**2. 如何在没有人引导的前提下，让${other}自己说清楚它的用处？**\n\n这是练习助手的示例，接入模型后问题会来自素材本身。`,
    quote: (name: string) => `「${name}」`,
    nothing: ['这块画布', '它的边缘'] as const,
  },
  en: {
    critique: ([one, other]: Names) =>
      `**1. Let one of them lead**\nThe eye finds no way in, since ${one} and ${other} pull with the same strength. Move one half a step back.\n\n` +
      '**2. Write the reason beside it**\nGive the brightest spot one line of text. This is a sample by the practice agent; a real model looks at the pictures.',
    question: ([one, other]: Names) =>
      `**1. How might we, given that ${one} stays as it is, enable newcomers to stop and look?**\n\nThe first glance decides who stays, not the explanation.\n\n` +
      `**2. How might we, given nobody to guide them, enable people to see what ${other} is for?**\n\nThis is a sample by the practice agent; a real model asks from the materials.`,
    quote: (name: string) => `“${name}”`,
    nothing: ['this canvas', 'its edge'] as const,
  },
}

const NAME_LENGTH = 24

/** A name within a heading must neither end it nor fill it. */
const shorten = (name: string) => {
  // Asterisks would close the bold heading and a line break would split it, so runs of both become
  // one blank: "窗边**的**光" turns into "窗边 的 光".
  const plain = name.replace(/[*\s]+/g, ' ').trim()
  return plain.length > NAME_LENGTH ? `${plain.slice(0, NAME_LENGTH)}…` : plain
}

/** A sample card about the first two materials. */
export function writeCard(
  kind: NonNullable<CanvasMessage['card']>,
  { materials, isEnglish }: CanvasMessage,
): string {
  const texts = CARDS[isEnglish ? 'en' : 'zh']
  // Missing materials are replaced one by one: with a single note, the first name is that note in
  // quotes and the second is "its edge", unquoted.
  const [one = texts.nothing[0], other = texts.nothing[1]] = materials.map(({ name }) =>
    texts.quote(shorten(name)),
  )
  return texts[kind]([one, other])
}
