import { createApp, h, reactive } from 'vue'
import { i18n } from '../../src/renderer/i18n'
import TextBlock from '../../src/renderer/turnView/blocks/TextBlock.vue'
import '../../src/renderer/ui/iconFont'
import '../../src/renderer/ui/styles'

interface Shown {
  content: string
  isStreaming: boolean
}

declare global {
  interface Window {
    /** What the text block shows, and what its user asked for. */
    stage: Shown & { asked: string[]; setLocale(locale: string): void }
  }
}

const block = reactive<Shown>({ content: '', isStreaming: false })
const asked: string[] = []
const ask = (wish: string) => void asked.push(wish)

document.body.style.overflow = 'auto'
const column = { style: 'width: min(760px, 90vw); margin: 32px auto' }
const render = () =>
  h('main', column, h(TextBlock, { block, onClickPath: ask, onClickSuggest: ask }))
createApp({ render }).use(i18n).mount('#app')

window.stage = Object.assign(block, {
  asked,
  setLocale: (locale: string) => void (i18n.global.locale.value = locale),
})
