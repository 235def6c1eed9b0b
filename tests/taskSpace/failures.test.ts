import { readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { makeSound } from '../../agent/practice/samples/makeSound'
import { useFilesPanel } from '../support/filesPanel'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()
const panel = useFilesPanel(() => inUse.program.page)
const faults = () => inUse.workplace.services.faults

/** Until the program has a copy of its own of each file that later has to show without the sandbox. */
const copiesAreKept = () =>
  inUse.program.page.waitForFunction(
    async () => {
      const host = document.querySelector('.page--chat--with-space')!
      const taskId = window.TaskSpacePanel!.getMountedTaskId(host)!
      const names = ['report.docx', 'brochure.pdf', 'picture.png', 'film.webm']
      const copies = await Promise.all(
        names.map((name) => window.api.chatCache.readArtifactBinary(taskId, `samples/${name}`)),
      )
      return copies.every(Boolean)
    },
    { polling: 200 },
  )

/** The folder of the cloud task's samples, as its sandbox keeps them. */
function samples(): string {
  const services = path.join(inUse.workplace.home, 'services')
  const files = readdirSync(services, { recursive: true, encoding: 'utf8' })
  return path.join(services, path.dirname(files.find((file) => file.endsWith('film.webm'))!))
}

beforeAll(async () => {
  await chat.chooseCloud()
  await chat.say('/play samples')
  await inUse.program.page.waitForSelector('.task-space__item[title="sources.zip"]')
  await copiesAreKept()
  const sound = makeSound()
  const long = Buffer.concat([sound, Buffer.alloc(60_000_000)])
  long.writeUInt32LE(long.length - 44, 40)
  writeFileSync(path.join(samples(), 'long.mp4'), long)
  writeFileSync(path.join(samples(), 'late.txt'), 'written late')
})
beforeEach(() => faults().reset())

test.each([
  ['brochure.pdf', '.task-space__pdf-viewer canvas'],
  ['budget.xlsx', '.task-space__sheet-panel td'],
])('the reader of %s ends when its task is left', async (file, content) => {
  const { page } = inUse.program
  await panel.follow(`samples/${file}`)
  await page.waitForSelector(content)
  expect(page.workers()).toHaveLength(1)
  await chat.newTask()
  await expect.poll(() => page.workers()).toEqual([])
  await chat.openTask('/play samples')
  await page.waitForSelector('.task-space__item[title="sources.zip"]')
})

test.each([
  ['none.txt', '文件不存在或已被删除'],
  ['none.svg', '文件不存在或已失效'],
  ['none.pdf', '文件不存在或已失效'],
  ['none.webm', '文件不存在或已失效'],
])('%s, which is not there, shows "%s"', async (file, text) => {
  await panel.follow(file)
  await panel.previews(text)
})

test.each([
  ['late.txt', '文件获取失败（503）'],
  ['brochure.pdf', 'PDF 预览失败: 沙箱连接不可用'],
  ['melody.wav', '音频加载失败或文件已失效'],
])('%s of a sandbox that fails shows "%s"', async (file, text) => {
  faults().set({ fileStatus: { status: 503, times: 999 } })
  await panel.follow(`samples/${file}`)
  await panel.previews(text)
})

test('a film that breaks off can be played again', async () => {
  const { page } = inUse.program
  await panel.follow('samples/long.mp4')
  const playFrom = async (time: number) => {
    await page.waitForFunction(() => (document.querySelector('video')?.duration ?? 0) > 400)
    await page.$eval(
      'video',
      (film, start) => {
        film.muted = true
        film.currentTime = start
        film.play().catch(() => {})
      },
      time,
    )
  }
  const hasPassed = (time: number) =>
    page.waitForFunction((start) => document.querySelector('video')!.currentTime > start, {}, time)
  await playFrom(200)
  await hasPassed(200)
  faults().set({ fileStatus: { status: 503, times: 999 } })
  await playFrom(3_000)
  await panel.previews('视频播放中断，请重试')
  faults().reset()
  await panel.click('.task-space__preview .ui-button')
  await playFrom(3_000)
  await hasPassed(3_000)
})

test('a sandbox that is not ready yet says so, and shows the copies of what turns made', async () => {
  faults().set({ noDataEndpoint: 999 })
  await inUse.program.quit()
  await start()
  await chat.openTask('/play samples')
  await inUse.program.page.waitForSelector('.task-space__item')
  await panel.follow('samples/late.txt')
  await panel.previews('沙箱连接尚未就绪')
  await panel.follow('samples/late.svg')
  await panel.previews('正在连接会话，请稍候…')
  await panel.follow('samples/plan.txt')
  await panel.previews('周三 定稿')
  await inUse.program.page.waitForSelector('.task-space__preview-header ::-p-text(副本，保存于)')
})

test('the copies show also while the agent is away', async () => {
  faults().set({ sessionError: { code: -32603, message: 'down', times: 999 } })
  await inUse.program.quit()
  await start()
  const { page } = inUse.program
  await chat.openTask('/play samples')
  await page.waitForSelector('.task-space__item')
  for (const [file, text] of [
    ['plan.txt', '周三 定稿'],
    ['report.docx', '358 位读者'],
    ['brochure.pdf', '1 / 3'],
  ] as const) {
    await panel.open(file)
    await panel.previews(text)
  }
  await panel.open('picture.png')
  await page.waitForSelector('.task-space__preview-image:not([hidden])')
  await panel.open('film.webm')
  await page.waitForFunction(() => (document.querySelector('video')?.duration ?? 0) > 1)
})
