import { createApp, h, reactive } from 'vue'
import { i18n } from '../../src/renderer/i18n'
import { VueMarkdown } from '../../src/renderer/markdown'
import '../../src/renderer/ui/iconFont'
import '../../src/renderer/ui/styles'

interface Shown {
  source: string
  isGrowing: boolean
  breaks: boolean
}

const props = reactive<Shown>({ source: '', isGrowing: false, breaks: false })

declare global {
  interface Window {
    /** What the text block shows. */
    stage: Shown
  }
}

document.body.style.overflow = 'auto'
const column = { style: 'width: min(760px, 90vw); margin: 32px auto' }
createApp({ render: () => h('main', column, h(VueMarkdown, props)) })
  .use(i18n)
  .mount('#app')
window.stage = props
