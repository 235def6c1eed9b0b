// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { GuestAction, HostAction, SOURCE_HOST } from '../../../shared/courseBridge'
import { i18n } from '../../i18n'
import type { LearningInputHandle } from '../workspace/types'
import LearningInput from './LearningInput.vue'

const parent = { postMessage: vi.fn() }
/**
 * Kept so that afterEach can restore the real property; otherwise the replaced parent would
 * outlast the test.
 */
const own = Object.getOwnPropertyDescriptor(window, 'parent')!
const posted = () => parent.postMessage.mock.calls.map(([{ action, payload }]) => [action, payload])

beforeEach(() => {
  parent.postMessage.mockClear()
  Object.defineProperty(window, 'parent', { value: parent, configurable: true })
  i18n.global.locale.value = 'en-US'
})
afterEach(() => {
  document.body.replaceChildren()
  localStorage.clear()
  Object.defineProperty(window, 'parent', own)
})

function show(props: Record<string, unknown>) {
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(LearningInput, props).use(i18n)
  const composer = app.mount(place) as unknown as LearningInputHandle
  const click = (selector: string) => place.querySelector<HTMLElement>(selector)!.click()
  return { composer, place, click }
}

test('within a course page its host hears of a message, and picks the files', async () => {
  localStorage.setItem('QF_LLM_CHANNEL', 'spindrel')
  const onSend = vi.fn()
  const { composer, click } = show({ embedded: true, onSend })
  click('[aria-label="Add material"]')
  // The request carries an id made by the composer, and the answer has to repeat it to be
  // accepted.
  const [[asked, { pickId }]] = posted() as [[string, { pickId: string }]]
  expect(asked).toBe(GuestAction.REQUEST_FILE_PICK)
  const answer = (id: string) => {
    // Four cases by place: a path alone, two formats that are refused, and a PDF whose content is
    // no valid base64 and which is therefore kept by its path.
    const payload = {
      pickId: id,
      filePaths: ['/a/brief.md', '/a/run.exe', '/a/old.doc', '/a/torn.pdf'],
      fileDataUrls: ['', '', '', 'data:;base64,%'],
    }
    const data = { source: SOURCE_HOST, action: HostAction.FILE_PICK_RESULT, payload, ts: 1 }
    const event = new MessageEvent('message', { data })
    // Set by hand so that the event appears to come from the parent window.
    Object.defineProperty(event, 'source', { value: parent })
    window.dispatchEvent(event)
  }
  answer('another')
  expect(composer.getAttachments()).toEqual([])
  answer(pickId)
  // The same answer a second time must add nothing, since the pick is over after the first.
  answer(pickId)
  expect(composer.getAttachments().map(({ filePath }) => filePath)).toEqual([
    '/a/brief.md',
    '/a/torn.pdf',
  ])

  // The spaces around the text are expected to be gone from the message that is sent.
  composer.setEditorText(' look ')
  await nextTick()
  click('.send-control')
  expect(posted().at(-1)).toMatchObject([
    GuestAction.CHAT_SEND,
    { message: 'look', autoSubmit: true, filePaths: ['/a/brief.md', '/a/torn.pdf'] },
  ])
  // The composer's own listener hears of the message as well as the host, and the attachments are
  // cleared afterwards.
  expect(onSend).toHaveBeenCalledOnce()
  expect(composer.getAttachments()).toEqual([])
})

test('it counts materials, asks for a key, and says why it can not send', () => {
  const showToast = vi.fn()
  vi.stubGlobal('showToast', showToast)
  const onConfigKey = vi.fn()
  const { place, click } = show({
    materialCount: 2,
    needConfigKey: true,
    learningModes: [1],
    onConfigKey,
  })
  expect(place.querySelector('[title="2 materials attached"]')?.textContent).toContain(
    '2 materials',
  )
  place.querySelectorAll('button').forEach((button) => {
    if (button.textContent?.includes('Configure Key')) button.click()
  })
  expect(onConfigKey).toHaveBeenCalledOnce()
  click('.send-control')
  // With neither text nor attachment the click ends in this toast; the two counted materials don't
  // make a message.
  expect(showToast.mock.calls[0]?.[0]).toBe('Enter content or upload an attachment')
  expect(posted()).toEqual([])
})
