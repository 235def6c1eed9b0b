import type { PromptBlock } from '../../types'
import { promptText } from '../../types'
import { userWords } from '../../userWords'

export interface NamedMaterial {
  /** As the prompt calls it, such as a note. */
  kind: string
  name: string
}

/** What reached the agent from the board beside which it was asked. */
export interface CanvasMessage {
  isEnglish: boolean
  words: string
  board: string
  stage: string
  expert: string
  materials: NamedMaterial[]
  /** The kind of card that is asked for, in place of a plain answer. */
  card?: 'critique' | 'question'
}

const MATERIAL =
  /^- (?:素材|Material )\d+\s?[（(](.+?)[）)][：:] ?(.*)(?:\n {2}(?:具体内容：|Content: )(.+))?/gm
const BOARD = /^(?:当前画布：|Current canvas: )(.+)$/m
const STAGE =
  /^(?:【当前阶段约束】|\[Current stage constraint\])\n.*?(发现|定义|发展|交付|Discover|Define|Develop|Deliver)/m

/** Undefined for messages that come from elsewhere. */
export function readCanvasMessage(prompt: PromptBlock[]): CanvasMessage | undefined {
  const text = promptText(prompt)
  const [, attributes] = /<user_query\b([^>]*)>/.exec(text) ?? []
  if (attributes === undefined) return undefined
  const [, state = ''] =
    /<current_lesson_state>\n([\s\S]*?)\n<\/current_lesson_state>/.exec(text) ?? []
  const attribute = (name: string) => new RegExp(` ${name}="([^"]*)"`).exec(attributes)?.[1] ?? ''
  const source = attribute('card_source')
  return {
    isEnglish: text.includes('Always answer in English'),
    words: userWords(prompt),
    board: BOARD.exec(state)?.[1] ?? '',
    stage: STAGE.exec(state)?.[1] ?? '',
    expert: attribute('expert_name'),
    materials: [...state.matchAll(MATERIAL)].map(([, kind = '', title = '', content]) => ({
      kind,
      name: content ?? title,
    })),
    card: source === 'critique' || source === 'question' ? source : undefined,
  }
}
