/*
 * Checks downloading and the choice of files that may be installed, through the updater service
 * and downloadPackage. A fake shell supplies the temp folder and the window, and fetch is
 * replaced, so nothing leaves the machine. The tests look at what lies in the folder and at the
 * progress messages the window received.
 */
import { mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { beforeEach, expect, it, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import type { FakeShell } from '../../../shell/fake'
import { setUpdaterServiceConfig } from './config'
import { downloadPackage } from './downloadPackage'
import { updaterService } from './updaterService'

const URL = 'https://downloads.example/app.dmg'
const REQUEST = { url: URL, filename: 'app.dmg' }

let fake: FakeShell
let temp: string

beforeEach(() => {
  fake = createFakeShell()
  installShell(fake.shell)
  temp = fake.shell.paths.temp
  mkdirSync(temp, { recursive: true })
  // The progress goes to the main window, so one has to exist before the configuration hands it
  // out.
  fake.shell.windows.create({ title: '', width: 1, height: 1 })
  setUpdaterServiceConfig({ apiUrl: '', getMainWindow: () => fake.windows[0] })
})

const sent = () => fake.windows[0]!.page.sent

/** The download server, which may keep the size to itself. */
function serve(content: string, announced = content.length) {
  // An announced size of 0 leaves the header out, which is how a server with unknown size looks.
  const headers = announced ? { 'content-length': String(announced) } : undefined
  return vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(
      async (_, options) => new Response(options?.method === 'HEAD' ? null : content, { headers }),
    )
}

// The prefix is compared with its case, so HTTPS in capitals is refused too. Two dots are refused
// anywhere in the name, even in a..b, which leads nowhere.
it.each([
  ['HTTPS://downloads.example/a', 'a', '下载链接必须为 HTTPS'],
  ['http://downloads.example/a', 'a', '下载链接必须为 HTTPS'],
  [URL, '', '文件名不合法'],
  [URL, '../a', '文件名不合法'],
  [URL, 'a..b', '文件名不合法'],
])('downloads nothing from %s as "%s"', async (url, filename, error) => {
  const fetched = serve('package')
  for (const download of [updaterService.downloadUpdate, updaterService.silentDownloadUpdate])
    expect(await download({ url, filename })).toEqual({ success: false, error })
  // The refusal has to come before any request, including one that only asks for the size.
  expect(fetched).not.toHaveBeenCalled()
})

it('downloads once for all who ask for the same file, and tells the page how far it is', async () => {
  const fetched = serve('package')
  const { silentDownloadUpdate } = updaterService
  // The second call starts while the first is still under way and must share its download and its
  // result.
  const results = await Promise.all([silentDownloadUpdate(REQUEST), silentDownloadUpdate(REQUEST)])
  const target = path.join(temp, 'app.dmg')
  expect(results).toEqual([1, 2].map(() => ({ success: true, path: target })))
  // HEAD requests would count here as well, so without an existing file the size is not asked for
  // separately.
  expect(fetched).toHaveBeenCalledTimes(1)
  expect(readFileSync(target, 'utf8')).toBe('package')
  expect(sent()).toEqual([['app:silentDownloadProgress', { percent: 100, received: 7, total: 7 }]])
})

// A known size must match exactly: 2,000,000 bytes against an announced 7 means a new download.
// With no size known, the file's own length decides, and 500,000 bytes are too few while 2,000,000
// are enough.
it.each([
  ['of the announced size', 7, 7, true],
  ['of another size', 2_000_000, 7, false],
  ['that is large, when the size is unknown', 2_000_000, 0, true],
  ['that is small, when the size is unknown', 500_000, 0, false],
])('a file %s counts as complete or not', async (_, size, announced, isComplete) => {
  writeFileSync(path.join(temp, 'app.dmg'), Buffer.alloc(size))
  serve('package', announced)
  expect(await updaterService.silentDownloadUpdate(REQUEST)).toMatchObject({ success: true })
  // A complete file keeps its length; one that was fetched again has the 7 bytes of "package".
  expect(readFileSync(path.join(temp, 'app.dmg')).length).toBe(isComplete ? size : 7)
})

it('leaves nothing behind when the download breaks off, or the program was killed', async () => {
  // The number in the name is a process id that no running program is expected to have, so the
  // file counts as left over.
  writeFileSync(path.join(temp, '.corvale-update-999999999-a.part'), 'half')
  const body = new ReadableStream({
    start: (controller) => controller.enqueue(new TextEncoder().encode('half')),
    async pull(controller) {
      // An error raised at once would discard the queued chunk; the pause lets its 4 bytes pass
      // the meter first.
      await wait(20)
      controller.error(new Error('cut off'))
    },
  })
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(body))
  const target = path.join(temp, 'app.dmg')
  await expect(downloadPackage(URL, target, 'foreground')).rejects.toThrow('cut off')
  // Neither the old partial file, nor the new one, nor the target may remain.
  expect(readdirSync(temp)).toEqual([])
  // With no announced size the percentage is -1 and the total 0.
  expect(sent()).toEqual([['app:downloadProgress', { percent: -1, received: 4, total: 0 }]])
})

it('installs no file from outside the folder of the downloads', async () => {
  // The sibling's path begins with the same characters as the temp folder, so a plain comparison
  // of prefixes would let it through.
  mkdirSync(`${temp}-other`)
  writeFileSync(`${temp}-other/app.dmg`, '')
  const install = (filePath: string) => updaterService.installDownloadedUpdate({ filePath })
  const error = '安装包路径不合法'
  expect(await install(`${temp}-other/app.dmg`)).toEqual({ success: false, error })
  // No such file was created, yet the answer is about the path: the location is checked before the
  // existence.
  expect(await install(`${temp}/../app.dmg`)).toEqual({ success: false, error })
  expect(await install(`${temp}/none`)).toEqual({ success: false, error: '安装包文件不存在' })
  expect(fake.calls).toEqual([])
})
