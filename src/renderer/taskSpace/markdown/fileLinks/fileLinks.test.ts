// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { enhanceFilePathLinks } from './enhanceFilePathLinks'
import { filterFileLinksToWorkspace } from './filterFileLinksToWorkspace'
import { _resolveRelativePathInWorkspace } from './workspaceFiles'

const FOLDER = '/home/u/Corvale/tasks/t1'
/**
 * The files that the stubbed check finds. The last lies in another task's folder, so it is reached
 * through the rerooting of its path.
 */
const files = new Set([`${FOLDER}/out/a.md`, '/abs/b.pdf', '/home/u/Corvale/tasks/t9/c.pdf'])

/**
 * Appended to the document because the filter skips detached links, and awaited so that links
 * without a file have become plain text before the rest are read.
 */
async function linksIn(html: string) {
  const root = document.createElement('div')
  root.innerHTML = html
  document.body.append(root)
  enhanceFilePathLinks(root)
  await filterFileLinksToWorkspace(root)
  return [...root.querySelectorAll<HTMLElement>('a[data-file-path]')].map(
    ({ dataset }) => dataset.filePath,
  )
}

beforeEach(() => {
  const api = {
    // The slash at the end must be stripped, or the expected paths would not match.
    getTaskDir: async () => `${FOLDER}/`,
    checkFileExists: async (path: string) => files.has(path),
  }
  vi.stubGlobal('api', api)
  vi.stubGlobal('AppState', { currentChatId: 't1' })
})

// In the t9 row the path is first tried below the folder of t1, where nothing is found, then gets
// /home/u/ put before it. The web link is missing from the results because it never receives a
// file path.
test.each([
  ['made out/a.md, and out/gone.md', [`${FOLDER}/out/a.md`]],
  ['<code class="chat-md__inline-code">/abs/b.pdf</code>', ['/abs/b.pdf']],
  [
    '<a href="./out/a.md" target="_blank">it</a> <a href="http://e.x/a.md">web</a>',
    [`${FOLDER}/out/a.md`],
  ],
  ['see Corvale/tasks/t9/c.pdf', ['/home/u/Corvale/tasks/t9/c.pdf']],
  ['<pre>out/a.md</pre>', []],
])('%s leads to %j', async (html, paths) => expect(await linksIn(html)).toEqual(paths))

// Going up is allowed as far as the workspace itself: a/.. returns to it, while a leading .. would
// leave it.
test('a path never leads out of the workspace', () => {
  expect(_resolveRelativePathInWorkspace('a/../b.md', FOLDER)).toBe(`${FOLDER}/b.md`)
  expect(_resolveRelativePathInWorkspace('../x.md', FOLDER)).toBe(null)
})
