import { existsSync, mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import type { FakeShell } from '../../../shell/fake'
import { configureOutboundGuard } from '../http/outboundGuard'
import { startReplyServer } from '../http/testing/replyServer'
import { fileService } from './fileService'

let fake: FakeShell
let target: string

beforeEach(() => {
  configureOutboundGuard({ allowPrivateNetwork: true })
  fake = createFakeShell()
  installShell(fake.shell)
  fake.shell.windows.create({ title: '', width: 1, height: 1 })
  target = path.join(mkdtempSync(path.join(tmpdir(), 'download-')), 'picked.bin')
})

const startServer = () =>
  startReplyServer(({ url }, response) =>
    response.writeHead(url === '/file' ? 200 : 404).end(Buffer.from([0, 255, 1])),
  )

it('saves where the user says, and only what the server had', async () => {
  const { origin } = await startServer()
  fake.shell.dialogs.save = async () => target
  expect(await fileService.download({ url: `${origin}/gone` })).toEqual({
    success: false,
    error: '下载失败 (404)',
  })
  expect(existsSync(target)).toBe(false)
  const result = await fileService.download({ url: `${origin}/file`, filename: 'a.bin' })
  expect(result).toEqual({ success: true, filePath: target })
  expect([...readFileSync(target)]).toEqual([0, 255, 1])
})

it('asks nobody before the user has chosen', async () => {
  const { origin, seen } = await startServer()
  const url = `${origin}/file`
  expect(await fileService.download({ url })).toEqual({ success: false, error: '用户取消' })
  fake.windows[0]!.close()
  expect(await fileService.download({ url })).toEqual({ success: false, error: '无可用窗口' })
  expect(seen).toEqual([])
})
