/*
 * Runs the listing, the guard, the range parser and the response against real files in a temporary
 * folder. The tree is laid out once, while the module loads, and most tests read from it; the
 * listing test on Python environments adds a folder of its own. Three small helpers, `list`,
 * `guard` and `ask`, reduce each call to the few values that a test compares. Beside the workspace
 * lie a secret file and an attachments folder, so that paths and links have somewhere outside to
 * lead.
 */
import { mkdirSync, mkdtempSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { parseByteRange } from './byteRange'
import { guardFilePath } from './guardFile'
import { listLocalFiles } from './listLocalFiles'
import { createLocalFileResponse } from './localFileResponse'

const root = mkdtempSync(path.join(os.tmpdir(), 'guard-'))
const cwd = path.join(root, 'workspace')
const extra = path.join(root, 'attachments')

function put(name: string, content: string | Buffer = 'text'): string {
  const file = path.join(root, name)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, content)
  return file
}

put('workspace/report.md')
put('workspace/attachments/a.png')
put('workspace/out/b.txt')
put('workspace/node_modules/c.js')
put('workspace/local-project/d.ts')
put('workspace/1/2/3/4/5/deep.txt')
put('workspace/1/2/3/4/5/6/deeper.txt')
put('workspace/my file.txt')
put('workspace/data.csv')
// Without an extension, only its first bytes can tell its type.
put('workspace/photo', Buffer.from([0xff, 0xd8, 0xff, 0]))
put('workspace/all.zip')
put('workspace/empty.txt', '')
put('workspace/page.html', '0123456789')
put('secret.txt')
put('attachments/sent.pdf')
// Truncating to a greater length grows the file without writing 40 MiB of content. The size lies
// between the limit for workspace files, 32 MiB, and the one for attachments, 512 MiB.
for (const name of ['workspace/large.mp4', 'attachments/large.mp4'])
  truncateSync(put(name), 40 * 1024 * 1024)
// Its name lies inside the workspace and its target outside, so only the check of the real path
// can refuse it.
symlinkSync(path.join(root, 'secret.txt'), path.join(cwd, 'link.txt'))
// A linked folder: were it followed, its files would turn up in the first listing below.
symlinkSync(extra, path.join(cwd, 'skills'))

/**
 * Sorted, because these tests are about which files are listed; the order has a test of its own.
 */
const list = async (dirPath: string, options = {}) =>
  (await listLocalFiles({ workspaceRoot: cwd, dirPath, ...options }))
    .map((file) => file.path)
    .sort()

test('a listing names what the agent made, six levels down and no further', async () => {
  const files = await list('/workspace', { excludeTopDirs: ['attachments'] })
  // The search for a slash starts after "/workspace/", at index 11, which drops files at the top,
  // such as "/workspace/report.md", and keeps those in subfolders.
  expect(files.filter((name) => name.includes('/', '/workspace/'.length))).toEqual([
    '/workspace/1/2/3/4/5/deep.txt',
    '/workspace/local-project/d.ts',
    '/workspace/out/b.txt',
  ])
  // Without `excludeTopDirs` the same folder can be listed when it is asked for by name.
  expect(await list('/workspace/attachments')).toEqual(['/workspace/attachments/a.png'])
  await expect(list('/workspace/../x')).rejects.toThrow('路径越界：/workspace/../x 不在工作区内')
})

test('near files come first, and Python environments not at all', async () => {
  const workspaceRoot = path.join(root, 'unpacked')
  for (const name of ['icons/a.svg', 'icons/more/b.svg', 'report.md', 'venv/lib/x.py'])
    put(`unpacked/${name}`)
  put('unpacked/venv/pyvenv.cfg')
  const listed = async (maxEntries?: number) =>
    (await listLocalFiles({ workspaceRoot, dirPath: '', maxEntries })).map((file) => file.path)
  expect(await listed()).toEqual(['report.md', 'icons/a.svg', 'icons/more/b.svg'])
  expect(await listed(2)).toEqual(['report.md', 'icons/a.svg'])
  // One was made in the midst of the work.
  for (const name of ['pyvenv.cfg', 'lib/python3/y.py']) put(`unpacked/${name}`)
  // The marker file now lies in the top folder itself. It and `lib` stay out of the listing, while
  // the work beside them is still named.
  expect(await listed()).toEqual(['report.md', 'icons/a.svg', 'icons/more/b.svg'])
  // A large folder hides none beside it.
  for (let icon = 0; icon < 20; icon++) put(`unpacked/icons/${icon}.svg`)
  put('unpacked/posters/one.png')
  // Only the first two are compared, since the third place may go to any of the many icons.
  expect((await listed(3)).slice(0, 2)).toEqual(['report.md', 'posters/one.png'])
})

/**
 * Gives the media type or the error's message as one string, so that a single table holds both
 * outcomes. The empty extra root must be dropped by `rootsOf`; resolved, it would stand for the
 * process's current folder.
 */
const guard = (requestPath: string, options = {}) =>
  guardFilePath({ cwd, requestPath, extraRoots: [extra, ''], ...options }).then(
    ({ mediaType }) => mediaType,
    (error: Error) => error.message,
  )

// Percent signs are decoded in a "file:" address but not in a plain path, so "%2e%2e%2fsecret.txt"
// is an odd name inside the workspace that doesn't exist, while "../secret.txt" really leads out.
// "workspace" alone means the folder itself, which is no regular file.
test.each([
  ['/workspace/report.md', 'text/markdown'],
  ['report.md', 'text/markdown'],
  ['my file.txt', 'text/plain'],
  ['file:///workspace/my%20file.txt', 'text/plain'],
  ['my%20file.txt', 'NOT_FOUND: 文件不存在'],
  ['photo', 'image/jpeg'],
  [path.join(extra, 'sent.pdf'), 'application/pdf'],
  ['workspace', 'NOT_FOUND: 目标不是普通文件'],
  ['', 'NOT_FOUND: 无效的文件路径'],
  ['none.md', 'NOT_FOUND: 文件不存在'],
  ['%2e%2e%2fsecret.txt', 'NOT_FOUND: 文件不存在'],
  ['../secret.txt', 'OUTSIDE_CWD: 越权路径：不在会话工作目录内'],
  [path.join(root, 'secret.txt'), 'OUTSIDE_CWD: 越权路径：不在会话工作目录内'],
  ['link.txt', 'OUTSIDE_CWD: 越权路径：不在会话工作目录内'],
  ['data.csv', 'MIME_NOT_ALLOWED: 不允许的文件类型：application/octet-stream'],
  ['all.zip', 'MIME_NOT_ALLOWED: 不允许的文件类型：application/octet-stream'],
])('%j is found as %j', async (requestPath, result) => {
  expect(await guard(requestPath)).toBe(result)
})

test('tables count as text, and archives can be saved, where that is asked for', async () => {
  // The table above refuses these same two files when neither option is given.
  expect(await guard('data.csv', { allowTextPreview: true })).toBe('text/plain')
  expect(await guard('all.zip', { allowBinary: true })).toBe('application/octet-stream')
})

const UNSERVED = undefined

// With 50 bytes, "-10" starts at 50 - 10 = 40 and "-99" is held at 0. Both "50-" and "-0" start at
// 50, past the last byte, 49. The last number is too large to be held exactly, so it is refused
// rather than rounded.
test.each<[header: string, range: { start: number; end: number } | undefined]>([
  ['bytes=0-99', { start: 0, end: 49 }],
  ['bytes=-10', { start: 40, end: 49 }],
  ['bytes=-99', { start: 0, end: 49 }],
  ['bytes=7-', { start: 7, end: 49 }],
  ['bytes=50-', UNSERVED],
  ['bytes=-0', UNSERVED],
  ['bytes=-', UNSERVED],
  ['bytes=3-2', UNSERVED],
  ['bytes=0-1,5-6', UNSERVED],
  ['bytes=9007199254740993-', UNSERVED],
])('of 50 bytes %s are %j', (header, range) => {
  expect(parseByteRange(header, 50)).toEqual(range)
})

/**
 * The address in the request plays no part: the file comes from `requestPath`, and only method and
 * headers are read from the request.
 */
async function ask(requestPath: string, init?: RequestInit) {
  const request = new Request('sandbox-file://media/file', init)
  const place = { cwd, requestPath, extraRoots: [extra] }
  const response = await createLocalFileResponse(place, request)
  const { status, headers } = response
  return { status, headers, length: headers.get('content-length'), text: await response.text() }
}

test('a file is answered whole, by its parts, or by its headers alone', async () => {
  const range = { headers: { range: 'bytes=2-4' } }
  expect(await ask('page.html')).toMatchObject({ status: 200, length: '10', text: '0123456789' })
  expect(await ask('page.html', range)).toMatchObject({ status: 206, length: '3', text: '234' })
  const head = { method: 'HEAD', ...range }
  expect(await ask('page.html', head)).toMatchObject({ status: 200, length: '10', text: '' })
  expect(await ask('empty.txt')).toMatchObject({ status: 200, length: '0', text: '' })
  // No range fits an empty file: the end becomes min(4, -1) = -1, which lies before the start, 2.
  const refused = await ask('empty.txt', range)
  expect([refused.status, refused.headers.get('content-range')]).toEqual([416, 'bytes */0'])
  const { headers } = await ask('page.html')
  expect(headers.get('content-security-policy')).toMatch(
    /connect-src 'none'.*sandbox allow-scripts/,
  )
})

test('large files are answered only when the user attached them', async () => {
  await expect(ask('large.mp4')).rejects.toThrow('TOO_LARGE: 文件过大（41943040 > 33554432）')
  // HEAD gives the length without streaming 40 MiB.
  const sent = await ask(path.join(extra, 'large.mp4'), { method: 'HEAD' })
  expect(sent.length).toBe('41943040')
})
