/*
 * Follows course files from the folder of a task to the lessons of the backend. Tests write files
 * into the folder, let the script in the page scan them, and then read the lessons from the file
 * in which the service stores them, or fetch their covers. The tests share one folder and one set
 * of lessons and have to run in order: the first copies the samples, and later ones count on,
 * change or add to what is there.
 */
import { cpSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { Lesson } from '../../services/lessons/lessonRoutes'
import { launchBrowser } from '../support/launchBrowser'
import { useChatProgram } from '../support/useChatProgram'
import { loadClassicScript } from './loadClassicScript'

const TASK = 'course-task'
const SAMPLES = path.resolve('services/samples')
const CONTRAST = 'contrast/contrast-course.json'

const { inUse } = useChatProgram()

let folder = ''

beforeAll(async () => {
  // The start of the page leaves this script out, so it has to be loaded before the first scan,
  // and again after a reload.
  await loadClassicScript(inUse.program.page, 'courseLessonSync')
  folder = (await inUse.program.page.evaluate((id) => window.api.getTaskDir(id), TASK))!
})

beforeEach(() => inUse.workplace.services.faults.reset())

/** As a user asks for it, so that it never is too soon after the last one. */
const scan = () =>
  inUse.program.page.evaluate((id) => window.CourseLessonSync!.scanAndSync(id, 0, true), TASK)

const lessons = (): Lesson[] => {
  // Read anew at each call, so a test can hold an earlier list against the present one.
  const file = path.join(inUse.workplace.home, 'services/lessons.json')
  return Object.values(JSON.parse(readFileSync(file, 'utf8')).lessons)
}
/**
 * The beginning of the title is enough: 看得清 finds the contrast course before and after it is
 * renamed. Without a match the result is undefined, which the test of a refused course relies on.
 */
const lesson = (title: string) => lessons().find((one) => one.title?.startsWith(title))!

const textAt = async (address: unknown) => (await fetch(String(address))).text()
const sample = (file: string) => readFileSync(path.join(SAMPLES, file), 'utf8')
const write = (file: string, text: string) => writeFileSync(path.join(folder, file), text)

const toasts = () =>
  inUse.program.page.$$eval('#toast-container > *', (all) => all.map((one) => one.textContent))

test('courses of a task become lessons with their covers, and their pages work where they lie', async () => {
  cpSync(SAMPLES, folder, { recursive: true })
  expect(await scan()).toMatchObject({
    candidateCount: 2,
    syncedLessonIds: [{}, {}].map(() => expect.any(String)),
  })
  expect(await textAt(lesson('看得清').cover_url)).toBe(sample('contrast/cover.svg'))
  const chair = lesson('画一把椅子')
  expect(await textAt(chair.cover_url)).toBe(sample('chair/cover.svg'))
  expect(chair).toMatchObject({
    kind: 'asset',
    page_count: 5,
    brief: expect.stringContaining('五步'),
  })

  // The course is opened in a browser of its own, outside the program, as somebody with the link
  // would see it.
  const browser = await launchBrowser()
  const page = await browser.newPage()
  await page.goto((chair.attachments as Array<{ url: string }>)[0]!.url)
  await page.click('button')
  expect(await page.$$('li.is-drawn')).toHaveLength(2)
  // An origin of "null" is an opaque one, so the page of a course shares no storage or cookies
  // with the address that serves it.
  expect(await page.evaluate('origin')).toBe('null')
  await browser.close()
})

test('what did not change is not sent again, also after a reload', async () => {
  const before = lessons()
  const { syncedLessonIds } = await scan()
  expect(syncedLessonIds).toHaveLength(2)
  await inUse.program.page.reload()
  await inUse.program.page.waitForFunction('window.TaskStore !== undefined')
  await loadClassicScript(inUse.program.page, 'courseLessonSync')
  // The same ids come back although the reload cleared the memory of the page, so what was sent
  // before must be known from elsewhere.
  expect(await scan()).toEqual({ candidateCount: 2, syncedLessonIds })
  expect(lessons()).toEqual(before)
})

test('a course that changed with its cover brings its lesson up to date', async () => {
  const { id } = lesson('看得清')
  // Only the title and the cover change, and the lesson has to keep its id while its version goes
  // from 1 to 2.
  write(CONTRAST, sample(CONTRAST).replace('看得清的颜色', '看得清的海报'))
  write('contrast/cover.svg', '<svg xmlns="http://www.w3.org/2000/svg"/>')
  await scan()
  const changed = lesson('看得清的海报')
  expect(changed).toMatchObject({ id, version: 2 })
  expect(await textAt(changed.cover_url)).toBe('<svg xmlns="http://www.w3.org/2000/svg"/>')
  await expect.poll(toasts).toContainEqual(expect.stringContaining('更新成功'))
})

test('the slips of agents are mended', async () => {
  // The slips are quotes without a backslash in the heading, a comma before a closing brace, and
  // further down a missing last brace. Besides, source is a number, and the names pageIndex and
  // holdMs have to become ordinal and hold_ms.
  const page = `{"id": "p", "pageIndex": 1, "heading": "说"你好"", "html": "<b title='a'>&</b>",
    "script": [{"kind": "say", "holdMs": 5}], "thumbnail": "x",}`
  const top = '"source": 1, "kind": "lesson", "visibility": "private", "locale": "zh-CN"'
  write('slips.json', `{"title": "坏引号", ${top}, "pages": [${page}]`)
  await scan()
  expect(lesson('坏引号')).toMatchObject({
    source: 'teacher',
    pages: [
      {
        id: 'p',
        ordinal: 1,
        heading: '说"你好"',
        widget: { html: '&lt;b title=&#39;a&#39;&gt;&amp;&lt;/b&gt;' },
        script: [{ kind: 'say', hold_ms: 5 }],
      },
    ],
  })
})

test('a course without what a lesson needs is refused, and the user reads why', async () => {
  write('wrong.json', '{"title": "不完整", "pages": [{"heading": "一"}]}')
  await scan()
  // The notice gives the number of all errors, and its first two reasons are checked word for
  // word.
  const reasons = '已拒绝上送（共 10 项错误）：top-level missing: source; top-level missing: kind'
  await expect.poll(toasts).toContainEqual(expect.stringContaining(reasons))
  expect(lesson('不完整')).toBeUndefined()
})

test('a backend that fails is asked again, at last when the user wants it', async () => {
  const { faults } = inUse.workplace.services
  write('later.json', sample(CONTRAST).replace('看得清的颜色', '后来的课'))
  // Three failures use up the tries of one scan, so the course is still missing after it.
  faults.set({ status: { path: '/zobrin/qf/course', status: 503, times: 3 } })
  const { syncedLessonIds } = await scan()
  expect(lesson('后来的课')).toBeUndefined()
  // Now a lesson comes back without its id for once, and the same scan has to get over that.
  faults.set({ lessonsWithoutId: 1 })
  expect((await scan()).syncedLessonIds).toHaveLength(syncedLessonIds.length + 1)
  // The version is still 1, so the failed tries did not count as changes.
  expect(lesson('后来的课').version).toBe(1)
})
