// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createApp, defineComponent, h } from 'vue'
import { providePictureSource } from './pictureSource'
import type { PictureSource } from './pictureSource'
import { useChatImage } from './useChatImage'

const readFileBinary = vi.fn(async () => ({ base64: 'aGk=', size: 2 }))

/**
 * Draws nothing; it only calls `useChatImage` during setup, as a real picture component would.
 */
const Picture = defineComponent(() => {
  useChatImage(() => '/workspace/a.png')
  return () => null
})

/**
 * Mounts a picture below a page that may provide a source, waits until the file is read, and
 * returns the arguments of that read.
 */
async function keysAskedFor(source?: PictureSource) {
  const Page = defineComponent(() => {
    if (source) providePictureSource(() => source)
    return () => h(Picture)
  })
  const app = createApp(Page)
  app.mount(document.createElement('div'))
  await vi.waitFor(() => expect(readFileBinary).toHaveBeenCalled())
  app.unmount()
  return readFileBinary.mock.lastCall as unknown[]
}

// The last column is the session key expected in the read: the task from local storage without a
// source, otherwise the source's host key, where an empty one becomes undefined.
test.each<[string, PictureSource | undefined, string | undefined]>([
  ['the task on screen', undefined, 'task'],
  ['a local canvas', { cacheKey: 'canvas-1', hostKey: 'canvas-1' }, 'canvas-1'],
  ['a cloud canvas', { cacheKey: 'canvas-2', hostKey: '' }, undefined],
])('a picture in a text of %s is read from there', async (_, source, hostKey) => {
  Object.assign(window, { api: { sandbox: { readFileBinary } } })
  localStorage.setItem('qf_vue_chat_session_id', 'task')
  // Clears the calls but keeps the answer. Otherwise the wait would end at once on the previous
  // row's call.
  readFileBinary.mockClear()
  expect(await keysAskedFor(source)).toEqual(['/workspace/a.png', hostKey])
})
