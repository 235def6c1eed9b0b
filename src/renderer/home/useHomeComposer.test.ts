// @vitest-environment happy-dom
import { createPinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, shallowRef } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { ComposerInputHandle } from '../composer'
import type { ComposerDraft } from '../handOver/types'
import { useHomeComposerStore } from '../handOver/useHomeComposerStore'
import { useTaskStore } from '../tasks/useTaskStore'
import { useHomeComposer } from './useHomeComposer'

/**
 * The flower takes two UTF-16 units, at positions 29 and 30. A title cut after 30 units would end
 * in half of it, which is why the first test expects the 29 letters alone.
 */
const draft: ComposerDraft = {
  prompt: `${'x'.repeat(29)}🌸 and more`,
  expert: null,
  skill: null,
  attachments: [],
  inspirationChips: [],
  taskType: 'cloud',
}
/**
 * Has just the methods that these tests reach, hence the cast below. As it names neither an expert
 * nor a chosen skill, the watchers see null.
 */
const handle = {
  getDraftState: () => draft,
  applyDraftState: vi.fn(),
  applyPresetPrompt: vi.fn(),
  focusEditor: () => {},
}

/** The home page's logic without the page, and a way to the chat page that may be closed. */
async function openHome({ isChatClosed = false } = {}) {
  const page = { template: '<i/>' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'home', component: page },
      { path: '/chat', name: 'chat', component: page },
    ],
  })
  // Home has to be reached before the guard is added, since that refuses every navigation from
  // then on.
  await router.push('/')
  if (isChatClosed) router.beforeEach(() => false)
  let home!: ReturnType<typeof useHomeComposer>
  const setup = () => {
    home = useHomeComposer(shallowRef(handle as unknown as ComposerInputHandle))
    return () => null
  }
  // Mounting runs setup at once, so home is filled when it is returned. Installing Pinia also
  // makes it the active one, which lets the tests ask for the same stores outside a component.
  createApp({ setup }).use(createPinia()).use(router).mount(document.createElement('div'))
  return { home, router }
}

const submission = {
  text: draft.prompt,
  attachments: [],
  inspirations: [],
  expert: null,
  skill: null,
}

beforeEach(() => {
  localStorage.clear()
  // The handle is shared by the tests, so calls counted in one must be forgotten before the next.
  vi.clearAllMocks()
  const sandbox = { reportBusiness: async () => {} }
  Object.assign(window, { api: { sandbox, cleanupTaskWorkspace: async () => {} } })
})

test('a message opens its task, which is called by whole characters', async () => {
  const { home, router } = await openHome()
  home.chooseTaskType('cloud')
  await home.submit(submission)
  const [task] = useTaskStore().getAll()
  // The awaited submit includes the navigation, so the route can be read straight away.
  expect(router.currentRoute.value.query.sessionId).toBe(task!.id)
  expect(task).toMatchObject({ title: 'x'.repeat(29), taskType: 'cloud', sourceId: 'home' })
  expect(useHomeComposerStore().consumeDraft()).toMatchObject({ prompt: draft.prompt })
})

test('a message that finds no way to the chat page returns, and is not sent later', async () => {
  const { home } = await openHome({ isChatClosed: true })
  await home.submit(submission)
  expect(handle.applyDraftState).toHaveBeenCalledWith(draft)
  // Both must be gone: a draft left here would be picked up by the next chat page, and a recorded
  // task would stand there without its message.
  expect(useHomeComposerStore().consumeDraft()).toBeNull()
  expect(useTaskStore().getAll()).toEqual([])
})
