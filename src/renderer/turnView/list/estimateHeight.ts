import { toRaw } from 'vue'
import type { ChatTurn } from '../../conversation/chatTurn'

const BARE_HEIGHT = 170
const LINE_HEIGHT = 26
const SIGNS_PER_LINE = 60

/** About how high a turn will be, for the scroll bar. Nothing is observed, since there may be hundreds. */
export function estimateHeight(turn: ChatTurn): number {
  const { userMessage, blocks } = toRaw(turn)
  const texts = [userMessage, ...blocks.filter((block) => block.type === 'text')]
  const signs = texts.reduce((sum, { content }) => sum + content.length, 0)
  return BARE_HEIGHT + Math.round(signs / SIGNS_PER_LINE) * LINE_HEIGHT
}
