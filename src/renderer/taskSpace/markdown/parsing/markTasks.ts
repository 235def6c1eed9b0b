/*
 * Recognises task entries between the block and inline stages of the parser. The rule cuts the box
 * sign off an entry's text before that text is parsed for inline marks, and keeps the state in the
 * token's meta, from which the two render rules draw the box and its wrapper.
 */
import type { MarkdownIt, Token } from 'markdown-it'

const BOX_RE = /^\[([ x])\]\s+/i

const box = (isDone: boolean) =>
  '<span class="chat-md__task-indicator">' +
  `<input type="checkbox" class="chat-md__task-checkbox" disabled${isDone ? ' checked' : ''}></span>`

/** The text with which a list's entry begins. */
const firstText = (tokens: Token[], index: number) =>
  tokens[index + 1]?.type === 'paragraph_open' ? tokens[index + 2] : undefined

/** Draws list entries that begin with "[ ]" or "[x]" with a check box. */
export function markTasks({ core, renderer: { rules } }: MarkdownIt): void {
  core.ruler.after('block', 'tasks', ({ tokens }) => {
    const open: Token[] = []
    for (const [index, token] of tokens.entries()) {
      // An inner entry closes before the one around it, so the stack pairs each closing token with
      // its own opening one. The shared meta tells the close rule whether there is a span to end.
      if (token.type === 'list_item_close') token.meta = open.pop()!.meta
      if (token.type !== 'list_item_open') continue
      open.push(token)
      const text = firstText(tokens, index)
      const sign = text && BOX_RE.exec(text.content)
      if (!sign) continue
      // The pattern ignores case, so "[X]" counts as done as well.
      token.meta = { isDone: sign[1] !== ' ' }
      text.content = text.content.slice(sign[0].length)
    }
  })
  rules.list_item_open = (tokens, index) => {
    const task = tokens[index]!.meta as { isDone: boolean } | null
    if (!task) return '<li>'
    return `<li class="chat-md__task-item">${box(task.isDone)}<span class="chat-md__task-text">`
  }
  rules.list_item_close = (tokens, index) => `${tokens[index]!.meta ? '</span>' : ''}</li>\n`
}
