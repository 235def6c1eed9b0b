import { beforeEach, expect, test, vi } from 'vitest'
import { NETWORK_ERROR_MESSAGE } from '../../../shared/errors'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { setAuthExpiredHandler } from '../http/authExpired'
import { replyJson, startReplyServer } from '../http/testing/replyServer'
import { get, post, setSandboxRequestConfig } from './requestClient'

installShell(createFakeShell().shell)

const announce = vi.fn()
beforeEach(() => setAuthExpiredHandler(announce))

async function backendThat(answers: unknown, status = 200, token = 'secret') {
  const server = await startReplyServer((_, response) => replyJson(response, answers, status))
  setSandboxRequestConfig({ apiUrl: `${server.origin}/zobrin/`, getToken: () => token })
  return server
}

test('a request carries the bare token, and only the parameters that have a value', async () => {
  const { seen } = await backendThat({ code: 0, data: { ok: true } })
  const params = { topic_id: '任务', feature_type: '', page: null, size: 0 }
  expect(await get({ url: '/zobrin/v1/x', params })).toEqual({ ok: true })
  expect(seen[0]).toMatchObject({
    url: `/zobrin/v1/x?topic_id=${encodeURIComponent('任务')}&size=0`,
    headers: { authorization: 'secret' },
  })
})

test.each([
  [
    { code: 0, msg: 'done' },
    { code: 0, msg: 'done' },
  ],
  [
    { code: 0, data: null },
    { code: 0, data: null },
  ],
  [{ other: 1 }, { other: 1 }],
])('the reply %j gives %j', async (reply, result) => {
  await backendThat(reply)
  expect(await post({ url: 'x', data: {} })).toEqual(result)
})

test.each([
  [{ code: 1001, msg: '' }, 200, { code: 1001, message: '系统错误' }],
  [{ code: 401 }, 401, { status: 401, message: '登录已过期，请重新登录' }],
  ['<!doctype html>', 200, { message: NETWORK_ERROR_MESSAGE }],
  [{}, 404, { status: 404, message: '请求失败（404）' }],
])('the reply %j with status %i fails', async (reply, status, failure) => {
  announce.mockClear()
  await backendThat(reply, status)
  await expect(post({ url: '/x' })).rejects.toMatchObject(failure)
  expect(announce.mock.calls).toEqual(status === 401 ? [['sandbox-api-post', 'secret']] : [])
})
