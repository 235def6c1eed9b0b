// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { HttpRequestParams, HttpResponse } from '../../shared/http'
import { useUserStore } from '../account/useUserStore'
import { t } from '../i18n'
import { ensureSignedUrl } from './assets/signedUrls'
import { isCanvasNotFoundError } from './canvasRequest'
import { getCanvasDetail, listCanvasProjects } from './canvasRequests'

let answer: (request: HttpRequestParams) => HttpResponse
const httpRequest = vi.fn(async (request: HttpRequestParams) => answer(request))
let pocketToken = ''

beforeEach(() => {
  httpRequest.mockClear()
  pocketToken = ''
  useUserStore().setUser({}, 'user')
  Object.assign(window, {
    api: {
      httpRequest,
      getAppConfig: async () => ({ apiUrl: 'https://backend.test/zobrin/' }),
      getInspirationToken: async () => ({ token: pocketToken }),
      clearInspirationToken: async () => void (pocketToken = ''),
    },
  })
})

test('a request has its prefix once, and only parameters with a value', async () => {
  answer = () => ({ status: 200, data: { code: 0, list: [], total: 0 } })
  await listCanvasProjects({ keyword: '', sort_by: 2 })
  expect(httpRequest.mock.calls[0]![0]).toEqual({
    url: 'https://backend.test/zobrin/canvas/v1/project/list?page=1&page_size=20&sort_by=2',
    headers: { 'Content-Type': 'application/json', Authorization: 'user' },
  })
})

test.each([
  [{ status: 404, data: { code: 404, msg: 'gone' } }, 'gone', true],
  [{ status: 404, data: '<p>Not found' }, '请求失败（404）', false],
  [{ status: 200, data: { code: 4240, msg: 'no canvas' } }, 'no canvas', true],
  [{ status: 503, data: { code: 7, msg: 'busy' } }, 'busy', false],
  [{ status: 500, error: 'timed out' }, 'timed out', false],
  [{ status: 401, data: { msg: 'x' } }, '登录已过期，请重新登录', false],
  [{ status: 200, data: { code: 9, msg: '' } }, '系统错误', false],
  [{ status: 200, data: '<p>Sign in to this network' }, t('canvas.errors.retry'), false],
  [{ status: 200, data: { code: 4240, url: '/sign-in' } }, t('canvas.errors.retry'), false],
])('%o fails with "%s"', async (response: HttpResponse, message, isMissing) => {
  answer = () => response
  const error = await getCanvasDetail(1).catch((reason: Error) => reason)
  expect((error as Error).message).toBe(message)
  expect(isCanvasNotFoundError(error)).toBe(isMissing)
})

test('an empty canvas may come without its lists', async () => {
  answer = () => ({ status: 200, data: { code: 0, title: 'new', nodes: null } })
  expect(await getCanvasDetail(1)).toMatchObject({ title: 'new', nodes: [], edges: [] })
})

test('a picture gets a new address shortly before its own runs out, once for all who ask', async () => {
  pocketToken = 'run out'
  answer = ({ headers }) =>
    headers?.Authorization === 'user'
      ? { status: 200, data: { code: 0, signed_url: 'https://s.test/a/b%20c.png?e=99999999999' } }
      : { status: 401 }
  const inSeconds = (seconds: number) => Math.floor(Date.now() / 1000) + seconds
  const fresh = `https://s.test/a.png?q-sign-time=1;${inSeconds(120)}`
  const old = `https://s.test/a/b%20c.png?q-sign-time=1;${inSeconds(30)}&q-signature=x`
  expect(await ensureSignedUrl(fresh)).toBe(fresh)
  expect(await ensureSignedUrl('file:///a.png')).toBe('file:///a.png')
  const renewed = await Promise.all([ensureSignedUrl(old), ensureSignedUrl(old)])
  expect(renewed).toEqual(Array(2).fill('https://s.test/a/b%20c.png?e=99999999999'))
  expect(httpRequest).toHaveBeenCalledTimes(2)
  expect(JSON.parse(httpRequest.mock.calls[1]![0].body!).file_path).toBe('a/b%20c.png')
})
