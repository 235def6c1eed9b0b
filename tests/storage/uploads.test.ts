/*
 * Uploads attachments, task files, public pictures, packed folders and feedback reports through
 * the host's services, against a test workplace started once for the whole module. The workplace
 * and the sign-in token are shared by the tests; the shell, the service addresses, the injected
 * faults and the captured log are set anew before each one. Several tests fetch the address they
 * get back, so they judge what the storage serves and not just the service's reply.
 */
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { fromBuffer } from 'yauzl'
import { startWorkplace } from '../../services/testing/workplace'
import { feedbackService } from '../../src/main/services/feedback/feedbackService'
import { homeFolders } from '../../src/main/services/home/homeFolders'
import { hostLog } from '../../src/main/services/log/hostLog'
import { promptAttachmentService } from '../../src/main/services/promptAttachments/promptAttachmentService'
import { setVamboServiceConfig } from '../../src/main/services/storage/config'
import { courseService } from '../../src/main/services/storage/courseService'
import { mediaService } from '../../src/main/services/storage/mediaService'
import { uploadFileToVambo } from '../../src/main/services/storage/uploadFileToVambo'
import { getTaskDirPath } from '../../src/main/services/tasks/taskIndex'
import { installShell } from '../../src/shell'
import { createFakeShell } from '../../src/shell/fake'

const workplace = await startWorkplace()
const authToken = await workplace.signIn()
/**
 * The bytes are plain text, so the image/png expected below cannot have been read from an image
 * header.
 */
const base64 = Buffer.from('picture').toString('base64')

/** All that reached the log. */
let logged: unknown[][]

beforeEach(() => {
  const { shell } = createFakeShell()
  mkdirSync(shell.paths.app, { recursive: true })
  // The config is copied from the working directory, so the tests have to run from the folder that
  // holds config.json.
  copyFileSync('config.json', path.join(shell.paths.app, 'config.json'))
  installShell(shell)
  const origin = workplace.origin()
  setVamboServiceConfig({ apiUrl: `${origin}/zobrin`, storageUrl: `${origin}/storage/` })
  // Faults live in the shared workplace; without the reset, expired tokens or a failing storage
  // could carry over into the next test.
  workplace.faults().reset()
  logged = []
  for (const level of ['debug', 'info', 'error'] as const)
    vi.spyOn(hostLog, level).mockImplementation((...line: unknown[]) => void logged.push(line))
})

/** The names of what an address of the storage has packed. */
async function entriesAt(url: string): Promise<string[]> {
  const bytes = Buffer.from(await (await fetch(url)).arrayBuffer())
  const names: string[] = []
  // yauzl reports through a callback and events; the promise settles on an opening error or once
  // the last entry has been read.
  await new Promise<void>((resolve, reject) =>
    fromBuffer(bytes, (error, zip) => {
      if (error) return reject(error)
      zip.on('entry', ({ fileName }) => void names.push(fileName)).on('end', resolve)
    }),
  )
  return names
}

test('an attachment is read by whoever has its address, and leaves no trace behind', async () => {
  const name = "a+b 海报 (1)'!*.png"
  const { url } = await promptAttachmentService.uploadToVambo({ name, base64, authToken })
  const response = await fetch(url)
  expect([await response.text(), response.headers.get('content-type')]).toEqual([
    'picture',
    'image/png',
  ])
  // The plus is dropped, so a+b arrives as ab, while the space and the Chinese characters survive.
  expect(decodeURIComponent(new URL(url).pathname)).toMatch(/\/chat-attachment\/.*\/ab 海报 /)
  // Without its query the address carries no signature, and the storage refuses it.
  expect((await fetch(url.split('?')[0]!)).status).toBe(403)
  expect(readdirSync(homeFolders.promptAttachments())).toEqual([])
  const secret = new URL(url).searchParams.get('q-signature')!
  // The success line has to be there, or a missing signature would prove nothing: the log could
  // simply be empty.
  expect(JSON.stringify(logged)).toContain('VAMBO 上传成功')
  expect(JSON.stringify(logged)).not.toContain(secret)
})

// A row gives the file name, the faults, the expected error and, for refusals alone, isRefused. A
// 413 counts as a refusal of the file, a 503 does not; where the last column is omitted, isRefused
// stays undefined. The error strings are matched as patterns anywhere in the message.
test.each([
  ['a refused file type', 'a.exe', {}, /获取 VAMBO 凭证失败: HTTP 400 .*不支持的文件类型/, true],
  [
    "a file that the storage won't take",
    'a.png',
    { status: { path: '/storage', status: 413, times: 1 } },
    'HTTP 413',
    true,
  ],
  [
    'an expired sign-in',
    'a.png',
    { expireTokens: true },
    '获取 VAMBO 凭证失败: 登录已过期，请重新登录',
  ],
  [
    'a storage that fails',
    'a.png',
    { status: { path: '/storage', status: 503, times: 1 } },
    'HTTP 503',
  ],
])('%s is told as it is', async (_case, name, faults, error, isRefused = undefined) => {
  workplace.faults().set(faults)
  const result = await promptAttachmentService.uploadToVambo({ name, base64, authToken })
  expect(result).toEqual({
    success: false,
    url: '',
    error: expect.stringMatching(error),
    isRefused,
  })
})

test('folders that are packed at the same moment stay apart', async () => {
  // With the clock held still, archive names made from the time alone would collide.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  const packed = await Promise.all(
    ['one', 'other'].map(async (name) => {
      const localPath = mkdtempSync(path.join(os.tmpdir(), 'skill-'))
      mkdirSync(path.join(localPath, 'inner'))
      writeFileSync(path.join(localPath, 'inner', name), name)
      symlinkSync('/etc', path.join(localPath, 'link'))
      return entriesAt((await uploadFileToVambo({ localPath, authToken })).url)
    }),
  )
  expect(packed).toEqual([['inner/one'], ['inner/other']])
})

test('only files of a task become public, not what a link in its folder leads to', async () => {
  const folder = getTaskDirPath('t')
  mkdirSync(folder, { recursive: true })
  const secret = path.join(mkdtempSync(path.join(os.tmpdir(), 'outside-')), 'secret.png')
  writeFileSync(secret, 'secret')
  writeFileSync(path.join(folder, 'index.html'), 'page')
  symlinkSync(secret, path.join(folder, 'link.png'))
  const upload = (relativePath: string) =>
    courseService.uploadAsset({ taskId: 't', relativePath, authToken })
  const published = await upload('index.html')
  expect(published).toMatchObject({ success: true, size: 4 })
  expect(await (await fetch(published.url)).text()).toBe('page')
  // A link out of the folder, a parent path and an absolute path get the same error, though the
  // first and the last lead to a file that exists.
  for (const place of ['link.png', '../x', secret])
    expect(await upload(place)).toMatchObject({ success: false, error: '非法路径' })
  expect(await upload('missing.html')).toMatchObject({ success: false, error: '文件不存在' })
})

test('files of one name in several folders of a task are published apart, each where it lies', async () => {
  const folder = getTaskDirPath('t')
  const publish = async (relativePath: string, content: string) => {
    mkdirSync(path.dirname(path.join(folder, relativePath)), { recursive: true })
    writeFileSync(path.join(folder, relativePath), content)
    return (await courseService.uploadAsset({ taskId: 't', relativePath, authToken })).url
  }
  const cover = await publish('one/cover.svg', 'one')
  await publish('other/cover.svg', 'other')
  // Seen from one/cover.svg this resolves to other/cover.svg, so links between published files
  // work only if their addresses keep the folders.
  const beside = new URL('../other/cover.svg', cover)
  expect(await (await fetch(cover)).text()).toBe('one')
  expect(await (await fetch(beside)).text()).toBe('other')
})

test('the public bucket takes pictures alone, whatever a link calls itself', async () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'media-'))
  const picture = path.join(folder, 'A.PNG')
  const link = path.join(folder, 'link.png')
  writeFileSync(picture, 'picture')
  writeFileSync(path.join(folder, 'notes.txt'), 'secret')
  symlinkSync(path.join(folder, 'notes.txt'), link)
  const upload = (localPath: string, fileName?: string) =>
    mediaService.uploadPublicFile({ localPath, fileName, authToken })
  expect(await upload(picture)).toMatchObject({ success: true })
  // The given name is judged too: the same picture is turned away once it is called a.txt.
  expect((await upload(picture, 'a.txt')).error).toMatch(/^公有桶仅允许上传图片（\.png \/ /)
  expect((await upload(link)).success).toBe(false)
})

test('a report is packed with its pictures, and its archive removed', async () => {
  const result = await feedbackService.submitToVambo({
    report: { user_info: { nickname: 'a/b' } },
    screenshots: [{ base64 }, {}, { name: 'x:y.png', base64 }],
    authToken,
  })
  expect(decodeURIComponent(result.packageUrl!)).toMatch(/feedback\/.*\/feedback_a_b_\d+\.zip/)
  // The screenshot without data is left out but keeps its number, so 01 is followed by 03. A
  // missing name becomes screenshot-1.png, and the colon in a given one becomes an underscore.
  expect(await entriesAt(result.packageUrl!)).toEqual([
    'feedback.json',
    'sysinfo.txt',
    'screenshots/01-screenshot-1.png',
    'screenshots/03-x_y.png',
  ])
  expect(readdirSync(homeFolders.promptAttachments())).toEqual([])
})
