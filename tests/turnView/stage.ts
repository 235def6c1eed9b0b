/*
 * Mounts the list of turns and, when there is one, the question panel in a page of their own,
 * without the rest of the application. Tests change the reactive object at window.conversation,
 * which makes the page draw again, and what the components emit is collected in its list of asked
 * events. The sandbox's file listing is put on window before the app is mounted, so that it is
 * there from the first drawing.
 */
import { createApp, h, markRaw, reactive } from 'vue'
import type { AskUserBlockRecord, ChatTurn } from '../../src/renderer/conversation/chatTurn'
import { i18n } from '../../src/renderer/i18n'
import { AskUserFloatingPanel, MessageList } from '../../src/renderer/turnView'
import '../../src/renderer/ui/iconFont'
import '../../src/renderer/ui/styles'

declare global {
  interface Window {
    /** What the conversation shows, and what its user asked for. */
    conversation: {
      turns: ChatTurn[]
      sessionKey?: string
      question?: AskUserBlockRecord
      asked: unknown[][]
      setLocale(locale: string): void
    }
  }
}

// A workspace in which every file that a turn could name exists.
const files = ['draft.svg', 'notes.md'].map((name) => ({ path: `/workspace/${name}`, size: 1536 }))
Object.assign(window, { api: { sandbox: { listSandboxFiles: async () => files } } })

/**
 * Marked raw, so that Vue does not track it inside the reactive object and recording an event
 * draws nothing.
 */
const asked: unknown[][] = markRaw([])
const shown = reactive({ turns: [] as ChatTurn[] }) as Window['conversation']
/**
 * Records the name with the values that were emitted, but leaves out DOM events, which would not
 * reach a test in a useful form.
 */
const ask =
  (event: string) =>
  (...values: unknown[]) =>
    void asked.push([event, ...values.filter((value) => !(value instanceof Event))])

const EVENTS =
  'ClickPath ClickFile ClickSuggest ApprovalDecision SwitchModelRetry ConfigKey RetryAction ' +
  'RebuildSandbox ReconnectAction BackAction ContextmenuFile Regenerate Copy'
/**
 * Vue calls a prop named "on" plus the event's name when a component emits it, so "ClickFile"
 * becomes onClickFile.
 */
const listeners = Object.fromEntries(EVENTS.split(' ').map((event) => [`on${event}`, ask(event)]))

const render = () =>
  h('main', { style: 'display: flex; flex-direction: column; height: 100vh' }, [
    h(MessageList, { turns: shown.turns, sessionKey: shown.sessionKey, ...listeners }),
    shown.question &&
      h('div', { style: 'width: min(100%, 832px); margin: 0 auto 24px' }, [
        h(AskUserFloatingPanel, {
          block: shown.question,
          onSubmit: ask('submit'),
          onSkip: ask('skip'),
        }),
      ]),
  ])
createApp({ render }).use(i18n).mount('#app')

// Object.assign returns the same reactive object, so what tests set on it is drawn.
window.conversation = Object.assign(shown, {
  asked,
  setLocale: (locale: string) => void (i18n.global.locale.value = locale),
})
