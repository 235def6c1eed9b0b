// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { markReplayInProgress } from '../tasks/offlineCacheState'
import { i18n } from '../i18n'
import { connectComposer, taskSpacePanel } from '.'
import type { ArtifactStoreItem } from '.'

const MB = 1024 * 1024
/**
 * The faked workspace, by path below `/workspace`. The mocks look into it at each call, so a test
 * may change it midway. `size` lets a short text pass for a huge file.
 */
const files: Record<string, { text: string; size?: number }> = {}
const sandbox = {
  listSandboxFiles: vi.fn(async () =>
    Object.entries(files).map(([name, { text, size }]) => ({
      path: `/workspace/${name}`,
      size: String(size ?? text.length),
      modifiedTime: '2026-01-01T00:00:00Z',
    })),
  ),
  readFileContent: vi.fn(async (path: string) => files[path.replace('workspace/', '')]!.text),
  readFileBinary: vi.fn(async () => ({ base64: btoa('PK'), size: 2 })),
  getDataEndpoint: async () => 'http://sandbox',
  getClockAhead: async () => 0,
  reportBusiness: async () => {},
}
const toasts: string[] = []
let page: HTMLElement

const item = (path: string): ArtifactStoreItem => ({
  path,
  name: path,
  kind: 'artifact',
  lastOp: 'create',
})

function show(...paths: string[]): void {
  const items = paths.map(item)
  taskSpacePanel.setArtifactState(page, { artifacts: items, changes: items })
}

/**
 * A row's text joins the name and its line count, as in "a.md+2".
 */
const rows = (list: string) =>
  [...page.querySelectorAll(`[data-role="${list}-list"] .task-space__item`)].map(
    (row) => row.textContent,
  )

/** Chooses an entry of a file's menu. */
function choose(name: string, entry: string): void {
  // Finds the row by its title, so the file must be listed already; the menu is searched for in
  // the whole document.
  const row = page.querySelector(`.task-space__item[title="${name}"]`)!
  row.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }))
  const entries = [...document.querySelectorAll<HTMLElement>('.task-space__context-menu-item')]
  entries.find(({ textContent }) => textContent.includes(entry))!.click()
}

beforeEach(() => {
  vi.stubGlobal('api', { sandbox, chatCache: {} })
  window.showToast = (message) => void toasts.push(message)
  // Emptied key by key, because the mocks hold on to this very object.
  for (const name of Object.keys(files)) delete files[name]
  toasts.length = 0
  vi.clearAllMocks()
  page = document.createElement('div')
  document.body.append(page)
  // Opens while `files` is still empty; a test that fills it and needs a new listing has to
  // refresh.
  taskSpacePanel.open(page, 'task', 'with-space')
})
// Closing, unlike `destroy`, also removes the task's stored flag and path, which would otherwise
// reach the next test.
afterEach(() => taskSpacePanel.close(page))

test('lines are counted in new texts, and no file is read for nothing', async () => {
  Object.assign(files, {
    'a.md': { text: 'one\ntwo\n' },
    'huge.csv': { text: 'x', size: 300 * MB },
    'film.MP4': { text: 'x', size: 300 * MB },
  })
  taskSpacePanel.refresh(page)
  show('a.md', 'huge.csv', 'film.MP4')
  // "one\ntwo\n" counts as 2 lines. The huge table keeps its row without a count, and the film has
  // no row here.
  await vi.waitFor(() => expect(rows('changes')).toEqual(['a.md+2', 'huge.csv']))
  expect(sandbox.readFileContent).toHaveBeenCalledTimes(1)
  expect(sandbox.readFileBinary).not.toHaveBeenCalled()
})

test('"added" is said of a file that the composer took, and of no other', async () => {
  Object.assign(files, { 'a.md': { text: 'a' }, 'film.mp4': { text: 'x', size: 300 * MB } })
  taskSpacePanel.refresh(page)
  show('a.md', 'film.mp4')
  await vi.waitFor(() => expect(rows('artifact')).toHaveLength(2))
  // Answers false at first, as a composer that doesn't take the file.
  const attachFile = vi.fn(async () => false)
  connectComposer(page, attachFile)
  choose('a.md', '添加到对话')
  await vi.waitFor(() => expect(attachFile).toHaveBeenCalled())
  choose('film.mp4', '添加到对话')
  // The whole list is compared, so a success message for the refused a.md would fail here too.
  expect(toasts).toEqual(['该文件类型暂不支持添加到对话'])
  attachFile.mockResolvedValue(true)
  choose('a.md', '添加到对话')
  await vi.waitFor(() => expect(toasts).toContain('已添加「a.md」到对话'))
  expect(sandbox.readFileBinary).not.toHaveBeenCalled()
})

test('a task comes back with the file that was open, unless the user closed the panel', () => {
  const stored = () => localStorage.getItem('qf_task_space_preview:task')
  // Spells out the key that `storedState.ts` builds; the two must change together.
  localStorage.setItem('qf_task_space_preview:task', 'a.md')
  // Another task in the same page removes the first panel through `destroy`, which leaves its flag
  // and path stored.
  taskSpacePanel.open(page, 'other', 'with-space')
  expect([taskSpacePanel.isOpen('task'), stored()]).toEqual([true, 'a.md'])
  taskSpacePanel.open(page, 'task', 'with-space')
  // The task is mounted again, so toggling closes it as the user would, and both entries go.
  taskSpacePanel.toggle(page, 'task', 'with-space')
  expect([taskSpacePanel.isOpen('task'), stored()]).toEqual([false, null])
  // The page had no class of its own, so nothing of "with-space" may remain.
  expect(page.className).toBe('')
})

test('more than twenty files wait for the user to ask for them', async () => {
  const names = Array.from({ length: 25 }, (_, index) => `${index}.md`)
  for (const name of names) files[name] = { text: '' }
  show(...names)
  // 20 of the 25 rows show at first; the click must add the other 5 at once, as nothing waits
  // after it.
  await vi.waitFor(() => expect(rows('artifact')).toHaveLength(20))
  page.querySelector<HTMLElement>('[data-role="show-more"]')!.click()
  expect(rows('artifact')).toHaveLength(25)
})

test('a file that the conversation names opens itself, and none of the same name', async () => {
  const names = Array.from({ length: 25 }, (_, index) => `${index}/index.txt`)
  files['sources.zip'] = { text: 'x' }
  // "%25" belongs to the name. If the path were decoded on its way, "50%.txt" would be looked for
  // instead.
  files['50%25.txt'] = { text: 'half of it' }
  // Each text names its own path, which tells the 25 namesakes apart.
  for (const name of names) files[name] = { text: `page ${name}` }
  taskSpacePanel.refresh(page)
  show(...names)
  await vi.waitFor(() => expect(rows('changes')).toContain('7/index.txt+1'))
  const follow = async (path: string, text: string) => {
    taskSpacePanel.openFilePreview(page, path)
    const shown = () => page.querySelector('.task-space__preview')!.textContent
    await vi.waitFor(() => expect(shown()).toContain(text))
  }
  await follow('24/index.txt', 'page 24/index.txt')
  // Neither this file nor sources.zip was handed over by `show`; only the workspace knows them.
  await follow('50%25.txt', 'half of it')
  taskSpacePanel.selectTab(page, 'changes')
  await follow('sources.zip', 'ZIP')
  await follow('7/index.txt', 'page 7/index.txt')
  delete files['7/index.txt']
  taskSpacePanel.refresh(page)
  // None of the 24 remaining namesakes may become active in place of the deleted file.
  await vi.waitFor(() => expect(page.querySelector('[title="index.txt"].is-active')).toBeNull())
})

test('a listing that comes late closes no file that was written since', async () => {
  files['a.txt'] = { text: 'text of a' }
  // Taken before new.txt exists; the first refresh is to get this answer, but only once
  // `answerLate` runs.
  const old = await sandbox.listSandboxFiles()
  let answerLate = () => {}
  const late = new Promise<typeof old>((resolve) => (answerLate = () => resolve(old)))
  sandbox.listSandboxFiles.mockReturnValueOnce(late)
  taskSpacePanel.refresh(page)
  files['new.txt'] = { text: 'new text' }
  taskSpacePanel.refresh(page)
  taskSpacePanel.openFilePreview(page, 'new.txt')
  const shown = () => page.querySelector('.task-space__preview')!.textContent
  await vi.waitFor(() => expect(shown()).toContain('new text'))
  answerLate()
  // Success means that nothing changes, so `waitFor` would pass at once. The pause gives the late
  // listing time to take effect.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(page.querySelector('[title="new.txt"]')).not.toBeNull()
})

test('a change that is opened before its turn was recorded is then shown as it is', async () => {
  // The file already holds the second text while the first record still tells of its creation with
  // "first".
  files['a.txt'] = { text: 'second' }
  const made = { ...item('a.txt'), edits: [{ newText: 'first' }] }
  const written: ArtifactStoreItem = {
    ...made,
    lastOp: 'edit',
    edits: [{ oldText: 'first', newText: 'second' }],
    firstText: 'first',
  }
  const record = (one: ArtifactStoreItem) =>
    taskSpacePanel.setArtifactState(page, { artifacts: [], changes: [one] })
  const shown = () => page.querySelector('.task-space__preview')!.textContent
  record(made)
  await vi.waitFor(() => expect(rows('changes')).toEqual(['a.txt+1']))
  taskSpacePanel.selectTab(page, 'changes')
  page.querySelector<HTMLElement>('[data-role="changes-list"] .task-space__item')!.click()
  await vi.waitFor(() => expect(shown()).toContain('新建文件'))
  // Nothing is clicked again: the open preview has to follow the new record by itself, with the
  // old text before the new one.
  record(written)
  await vi.waitFor(() => expect(shown()).toMatch(/已修改.*first.*second/))
})

test('a text that is read slowly does not replace the file that was opened after it', async () => {
  Object.assign(files, { 'slow.txt': { text: 'slow' }, 'next.txt': { text: 'text of the next' } })
  let finish = () => {}
  const reading = new Promise<string>((resolve) => (finish = () => resolve('slow')))
  sandbox.readFileContent.mockReturnValueOnce(reading)
  taskSpacePanel.openFilePreview(page, 'slow.txt')
  // The slow read must have taken the one-time answer before the next file opens, or that file
  // would get it.
  await vi.waitFor(() => expect(sandbox.readFileContent).toHaveBeenCalled())
  taskSpacePanel.openFilePreview(page, 'next.txt')
  const shown = () => page.querySelector('.task-space__preview')!.textContent
  await vi.waitFor(() => expect(shown()).toContain('text of the next'))
  finish()
  // As with the late listing, only a pause can show that the finished read draws nothing.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(shown()).toContain('text of the next')
})

test('the file that was open comes back once its past has come in', async () => {
  files['a.txt'] = { text: 'text of a' }
  // Closing comes before the path is stored, since it would erase it.
  taskSpacePanel.close(page)
  localStorage.setItem('qf_task_space_preview:task', 'a.txt')
  markReplayInProgress('task', true)
  taskSpacePanel.open(page, 'task', 'with-space')
  // While the replay runs, opening the task must not start to read the file.
  expect(sandbox.readFileContent).not.toHaveBeenCalled()
  markReplayInProgress('task', false)
  // Hands over empty lists: the restored file needs no record, only the update that follows the
  // replay.
  show()
  const shown = () => page.querySelector('.task-space__preview')!.textContent
  await vi.waitFor(() => expect(shown()).toContain('text of a'))
})

test('an open panel follows the language of the page', async () => {
  const speak = (locale: 'zh-CN' | 'en-US') => {
    i18n.global.locale.value = locale
    document.documentElement.lang = locale
  }
  const title = () => page.querySelector('[data-role="side-title"]')!.textContent
  speak('en-US')
  await vi.waitFor(() => expect(title()).toBe('Artifacts'))
  // Checked without waiting, so the button must change together with the title.
  expect(page.querySelector('[data-action="close"]')!.getAttribute('title')).toBe('Collapse panel')
  // Goes back to Chinese, in which the other tests look for menu entries and messages.
  speak('zh-CN')
  await vi.waitFor(() => expect(title()).toBe('产物'))
})
