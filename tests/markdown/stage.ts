/*
 * Mounts a small Vue page that draws one text block and its top-level tool calls from a single
 * reactive object, then hands that object to the browser window. A test changes what is drawn by
 * assigning fields of window.stage, and reads from its asked list which paths and suggestions were
 * clicked.
 */
import { createApp, h, reactive } from 'vue'
import type { ToolCallBlockRecord } from '../../src/renderer/conversation/chatTurn'
import { i18n } from '../../src/renderer/i18n'
import TextBlock from '../../src/renderer/turnView/blocks/TextBlock.vue'
import ToolCallBlock from '../../src/renderer/turnView/blocks/toolCall/ToolCallBlock.vue'
import '../../src/renderer/ui/iconFont'
import '../../src/renderer/ui/styles'

interface Shown {
  content: string
  isStreaming: boolean
  toolCalls: ToolCallBlockRecord[]
}

declare global {
  interface Window {
    /** What is drawn, and what its user asked for. */
    stage: Shown & { asked: string[]; setLocale(locale: string): void }
  }
}

const shown = reactive<Shown>({ content: '', isStreaming: false, toolCalls: [] })
const asked: string[] = []
const ask = (wish: string) => void asked.push(wish)

const drawCall = (block: ToolCallBlockRecord) => {
  const childToolCalls = shown.toolCalls.filter((call) => call.parentToolUseId === block.toolCallId)
  return h(ToolCallBlock, { key: block.id, block, childToolCalls, onClickFile: ask })
}

document.body.style.overflow = 'auto'
createApp({
  render: () =>
    h('main', { style: 'width: min(760px, 90vw); margin: 32px auto' }, [
      h(TextBlock, { block: shown, onClickPath: ask, onClickSuggest: ask }),
      shown.toolCalls.filter((call) => call.parentToolUseId === null).map(drawCall),
    ]),
})
  .use(i18n)
  .mount('#app')

// Object.assign returns its first argument, the reactive object itself, so a later write to
// window.stage.content still passes through Vue and redraws. A copy would leave the page as it
// was.
window.stage = Object.assign(shown, {
  asked,
  setLocale: (locale: string) => void (i18n.global.locale.value = locale),
})
