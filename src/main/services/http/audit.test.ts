/*
 * Points the working directory at a temporary folder, because the log path is built from it at
 * each call, and reads the written lines back from there.
 */
import { mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { auditHttpRequest } from './audit'

it('notes each request in a line of its own, once it is switched on', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'audit-'))
  vi.spyOn(process, 'cwd').mockReturnValue(folder)
  // With 'development' here the audit would be on already and the first call would return true.
  vi.stubEnv('NODE_ENV', 'test')
  expect(auditHttpRequest('https://example.com/')).toBe(false)
  vi.stubEnv('CORVALE_HTTP_AUDIT', '1')
  auditHttpRequest('https://example.com/?token=0123456789', 'post', 'checkUpdate')
  auditHttpRequest('http://[::1]:80/')
  vi.unstubAllEnvs()
  const lines = readFileSync(path.join(folder, 'logs/http.log'), 'utf8').trim().split('\n')
  expect(lines.map((line) => JSON.parse(line))).toMatchObject([
    {
      url: 'https://example.com/?token=0123****6789',
      method: 'POST',
      provider: 'cloud',
      scene: 'checkUpdate',
    },
    { method: 'GET', provider: 'local', scene: '' },
  ])
})
