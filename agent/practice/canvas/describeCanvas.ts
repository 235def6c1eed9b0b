/*
 * Turns a parsed canvas message into a short list in Chinese or English, with the text of its
 * labels taken from one table.
 */
import type { CanvasMessage } from './readCanvasMessage'

const TEXTS = {
  zh: {
    intro: '我是内置的练习助手，没有接入语言模型。从画布传到我这里的有：',
    board: '画布',
    stage: '阶段',
    expert: '专家',
    materials: '素材',
    none: '无',
    colon: '：',
  },
  en: {
    intro:
      'I am the built-in practice agent; no language model is connected. From the canvas I got:',
    board: 'Canvas',
    stage: 'Stage',
    expert: 'Expert',
    materials: 'Materials',
    none: 'none',
    colon: ': ',
  },
}

/** Lets whoever tries the chat see what was handed over. */
export function describeCanvas({ isEnglish, materials, ...message }: CanvasMessage): string {
  const texts = TEXTS[isEnglish ? 'en' : 'zh']
  // A field that was not found in the prompt is an empty string and shows as "none".
  const line = (name: 'board' | 'stage' | 'expert') =>
    `- ${texts[name]}${texts.colon}${message[name] || texts.none}`
  // Indented by four spaces to nest below the materials line, which shows "none" for a count of
  // zero.
  const named = materials.map(({ kind, name }) => `    - ${kind}${texts.colon}${name}`)
  return [
    `${texts.intro}\n`,
    line('board'),
    line('stage'),
    line('expert'),
    `- ${texts.materials}${texts.colon}${materials.length || texts.none}`,
    ...named,
  ].join('\n')
}
