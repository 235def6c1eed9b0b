import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { writeWhole } from '../../../src/files/writeWhole'
import type { Turn } from '../../types'
import { say, showPlan, think, withTool } from '../../updates'
import type { Play } from '../plays'
import { HOSTILE_LINE, HOSTILE_SVG, HOSTILE_TEXT } from './hostileMarkup'
import { markdownAnswer } from './markdownAnswer'

const PIECE_LENGTH = 24

/** In pieces as a model's answer comes, but as fast as they can be taken. */
async function write(turn: Turn, text: string): Promise<void> {
  const messageId = randomUUID()
  for (let start = 0; start < text.length; start += PIECE_LENGTH) {
    say(turn, text.slice(start, start + PIECE_LENGTH), messageId)
    await wait(0, undefined, { signal: turn.signal })
  }
}

/** A drawing that an agent writes into its text instead of calling a tool. */
const invocation = (title: string, code: string) =>
  `<invoke name="show_widget"><parameter name="title">${title}</parameter><parameter name="widget_code">${code}</parameter></invoke>`

const SKETCH =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100"><circle cx="60" cy="50" r="40" fill="#4a7dff"/><path d="M120 90 L150 10 L180 90 Z" fill="#1dc78a"/></svg>'

export const POSTER =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400"><rect width="300" height="400" fill="#1dc78a"/><circle cx="150" cy="200" r="80" fill="#fff"/></svg>'

/** Messages whose point is what is written in them. */
export const WRITTEN_PLAYS: Record<string, Play> = {
  /** Everything that Markdown has; with a number, that many times. */
  async markdown(turn, sections) {
    writeWhole(await turn.workspace.reach('practice/poster.svg', 'write'), POSTER)
    await write(turn, markdownAnswer(Number(sections) || 1))
  },

  async drawing(turn) {
    await write(
      turn,
      `先看草图：\n\n${invocation('草图', SKETCH)}\n\n圆形代表读者，三角形代表书架。`,
    )
  },

  async suggestions(turn) {
    const asked = ['追问：换成横版会怎样？', '配色再活泼一些', 'Q: What about a dark version?']
    const links = asked.map((text) => `- [${text}](suggest)`).join('\n')
    await write(turn, `海报已经定稿。\n\n想深入？→\n\n${links}`)
  },

  /** Markup that must do nothing, in every kind of text that a page shows. */
  async hostile(turn) {
    think(turn, HOSTILE_LINE)
    showPlan(turn, [{ content: HOSTILE_LINE }])
    await write(turn, HOSTILE_TEXT)
    const call = { name: 'show_widget', title: HOSTILE_LINE, kind: 'other' } as const
    const widget = { title: HOSTILE_LINE, widget_code: HOSTILE_SVG }
    await withTool(turn, call, async () => ({ value: undefined, text: JSON.stringify(widget) }))
    await write(turn, invocation(HOSTILE_LINE, HOSTILE_SVG))
  },
}
