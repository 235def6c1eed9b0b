import {
  mkdirSync,
  mkdtempSync,
  realpathSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { beforeEach, expect, it, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { hostLog } from '../log/hostLog'
import { clipboardService } from './clipboardService'

const MIB = 1024 * 1024

let folder: string
let logged: string

beforeEach(() => {
  folder = realpathSync(mkdtempSync(path.join(tmpdir(), 'clipboard-')))
  vi.spyOn(hostLog, 'info').mockImplementation((line) => void (logged = String(line)))
})

/** Copies these files as a file manager does. */
function copy(paths: string[]): void {
  const fake = createFakeShell()
  fake.shell.clipboard.read = async (format) => {
    if (format !== 'text/uri-list') throw new Error('no such format')
    return Buffer.from(paths.map((file) => pathToFileURL(file).href).join('\r\n'))
  }
  installShell(fake.shell)
}

function write(name: string, size: number): string {
  const file = path.join(folder, name)
  writeFileSync(file, '')
  truncateSync(file, size)
  return file
}

const withoutData = (files: Array<{ name: string; dataUrl?: string }>) =>
  files.filter(({ dataUrl }) => !dataUrl).map(({ name }) => name)

it('names regular files once, by their real paths', async () => {
  const file = write('a.HEIC', 3)
  const link = path.join(folder, 'link')
  symlinkSync(file, link)
  mkdirSync(path.join(folder, 'sub'))
  copy([link, path.join(folder, 'sub'), file, path.join(folder, 'gone')])
  expect(await clipboardService.readFiles()).toEqual({
    ok: true,
    files: [{ path: file, name: 'a.HEIC', size: 3, mediaType: 'image/heic' }],
  })
  expect(logged).toContain('sources=uri-list:4 candidates=4 accepted=1 dropped=')
  expect(logged).toContain('sub(不是常规文件)')
})

it('takes twenty files at most', async () => {
  copy(Array.from({ length: 22 }, (_, index) => write(`${index}.txt`, 1)))
  expect((await clipboardService.readFiles()).files).toHaveLength(20)
  expect(logged.match(/超过单批 20 个上限/g)).toHaveLength(2)
})

it('sends thumbnails within their budget, and whole files for an upload', async () => {
  const images = ['1.png', '2.png', '3.png', '4.png'].map((name) => write(name, 9 * MIB))
  copy([write('big.png', 11 * MIB), write('a.pdf', 5), write('empty.png', 0), ...images])
  const preview = await clipboardService.readFiles({ withImageData: true })
  expect(withoutData(preview.files)).toEqual(['big.png', 'a.pdf', 'empty.png', '4.png'])
  const upload = await clipboardService.readFiles({ withData: true, withImageData: true })
  expect(withoutData(upload.files)).toEqual(['empty.png'])
  expect(upload.files[1]!.dataUrl).toBe('data:application/pdf;base64,AAAAAAA=')
})
