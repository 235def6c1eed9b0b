import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { setAuthExpiredHandler } from '../http/authExpired'
import { replyJson, startReplyServer } from '../http/testing/replyServer'
import { setVamboServiceConfig } from './config'
import { uploadFileToVambo } from './uploadFileToVambo'

const localPath = path.join(mkdtempSync(path.join(os.tmpdir(), 'upload-')), 'a.png')
writeFileSync(localPath, 'picture')

const GRANT = {
  code: 0,
  credentials: { tmp_secret_id: 'id', tmp_secret_key: 'key', session_token: 'token' },
  bucket_name: 'private',
  region: 'local',
  file_path: 'a.png',
  signed_url: 'https://storage.example/a.png',
}
const PORTAL = '<html>Please sign in to the network</html>'
const denied = '<?xml version="1.0"?><Error><Code>AccessDenied</Code></Error>'
test.each([
  ['storage', 200, '', 'stored'],
  ['storage', 200, PORTAL, 'delayed'],
  ['storage', 200, '{"code":500}', 'delayed'],
  ['storage', 403, PORTAL, 'delayed'],
  ['storage', 403, denied, 'refused'],
  ['storage', 413, PORTAL, 'refused'],
  ['backend', 200, PORTAL, 'delayed'],
  ['backend', 403, PORTAL, 'delayed'],
  ['backend', 400, '{"code":400}', 'refused'],
])('where the %s answers %i with %j an upload is %s', async (who, status, body, outcome) => {
  const { origin } = await startReplyServer(({ method }, response) => {
    if ((who === 'storage') !== (method === 'PUT'))
      return method === 'PUT' ? response.end() : replyJson(response, GRANT)
    const type = body.startsWith('{') ? 'application/json' : 'text/html'
    response.writeHead(status, { 'content-type': type }).end(body)
  })
  setVamboServiceConfig({ apiUrl: `${origin}/zobrin`, storageUrl: origin })
  const { success, isRefused } = await uploadFileToVambo({ localPath })
  expect(success ? 'stored' : isRefused ? 'refused' : 'delayed').toBe(outcome)
})

test('whose sign-in has expired is asked to sign in again by an upload, too', async () => {
  const announce = vi.fn<(source: string, refusedToken: string) => void>()
  setAuthExpiredHandler(announce)
  const { origin } = await startReplyServer((_request, response) => response.writeHead(401).end())
  setVamboServiceConfig({ apiUrl: `${origin}/zobrin`, storageUrl: origin })
  expect(await uploadFileToVambo({ localPath, authToken: 'old' })).toMatchObject({ success: false })
  expect(announce).toHaveBeenCalledExactlyOnceWith(expect.any(String), 'old')
})
