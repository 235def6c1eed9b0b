import { createApp, h, reactive, ref } from 'vue'
import LearningInput from '../../src/renderer/canvasChat/composer/LearningInput.vue'
import type { LearningInputHandle } from '../../src/renderer/canvasChat/workspace/types'
import { i18n } from '../../src/renderer/i18n'
import '../../src/renderer/ui/iconFont'
import '../../src/renderer/ui/styles'

declare global {
  interface Window {
    /** The composer alone: its properties, what it told, and what its page can do with it. */
    composing: {
      props: Record<string, unknown>
      told: unknown[][]
      handle(): LearningInputHandle
      setLocale(locale: string): void
    }
  }
}

// Whose storage takes every file but those that are named after its refusal.
Object.assign(window, {
  api: {
    getAuthToken: async () => 'token',
    writeLog() {},
    uploadAttachmentToVambo: async ({ name }: { name: string }) =>
      name.endsWith('.txt')
        ? { success: false, error: 'No room' }
        : { success: true, url: `https://storage.test/${name}` },
  },
})

const told: unknown[][] = []
const tell =
  (event: string) =>
  (...values: unknown[]) =>
    void told.push([event, ...values])
const props = reactive<Record<string, unknown>>({})
const composer = ref<LearningInputHandle>()
const EVENTS = 'Send Abort ModeChange ModelChange ConfigKey AddMaterialLocal AttachmentRemove'
/**
 * "Send" becomes the listener `onSend`, and a call of it with `x` adds `['Send', x]` to `told`.
 */
const listeners = Object.fromEntries(EVENTS.split(' ').map((event) => [`on${event}`, tell(event)]))

const render = () =>
  h('main', { style: 'position: fixed; inset: auto 16px 16px' }, [
    h(LearningInput, {
      ref: composer,
      ...listeners,
      // Plays the parent's part: the card goes when its property is emptied. `props` is spread
      // last, so a value given by a test wins over the listeners here.
      onCardifyRemove: () => void (props.cardifyMode = ''),
      ...props,
    }),
  ])
createApp({ render }).use(i18n).mount('#app')

window.composing = {
  props,
  told,
  // A function, because the ref is filled by mounting and has to be read at the time of the call.
  handle: () => composer.value!,
  setLocale: (locale) => void (i18n.global.locale.value = locale as 'zh-CN'),
}
