import { existsSync, mkdirSync, mkdtempSync, readFileSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { registerCanvasFileIpc } from './registerCanvasFileIpc'

const fake = createFakeShell()
const userData = mkdtempSync(path.join(tmpdir(), 'canvas-assets-'))
Object.assign(fake.shell.paths, { userData })
installShell(fake.shell)
registerCanvasFileIpc()
const at = (...parts: string[]) => path.join(userData, 'canvas-assets', ...parts)

const write = (canvas_id: unknown, filename: string) =>
  fake.invoke('canvas:file:write', [{ canvas_id, filename, data: 'aGk=' }])

test('a canvas keeps its files until it is deleted', async () => {
  expect(await write(12, 'sub/a.png')).toBe('canvas-assets/12/sub/a.png')
  expect(readFileSync(at('12/sub/a.png'), 'utf8')).toBe('hi')
  for (const canvas_id of [0, '12', undefined])
    expect(await fake.invoke('canvas:file:delete', [{ canvas_id }])).toEqual({ success: true })
  expect(existsSync(at('12'))).toBe(true)
  await fake.invoke('canvas:file:delete', [{ canvas_id: 12 }])
  expect(existsSync(at('12'))).toBe(false)
})

test('nothing is written outside a canvas, nor for anybody but the page', async () => {
  mkdirSync(at('3'), { recursive: true })
  symlinkSync(userData, at('3/link'))
  const outside: [unknown, string][] = [
    [12, '../a.png'],
    [12, '.'],
    [12, ''],
    ['12', 'a.png'],
    [0, 'a.png'],
    [1.5, 'a.png'],
    [12, path.join(userData, 'a.png')],
    [3, 'link/a.png'],
  ]
  for (const [id, name] of outside) await expect(write(id, name)).rejects.toThrow('非法路径')
  expect(existsSync(path.join(userData, 'a.png'))).toBe(false)
  const stranger = { url: 'https://a.example/' }
  const request = { canvas_id: 12, filename: 'a.png', data: '' }
  expect(await fake.invoke('canvas:file:write', [request], stranger)).toEqual({
    success: false,
    error: '非法调用来源',
  })
})
