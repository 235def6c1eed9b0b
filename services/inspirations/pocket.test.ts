/*
 * Walks through the pocket's sign-in by scanned code, then checks what its token opens and how
 * pictures are searched. The helper openPocket takes a code through waiting, confirmation and
 * exchange, and each test starts from the token that it returns.
 */
import { beforeEach, expect, test } from 'vitest'
import { startWorkplace } from '../testing/workplace'

const workplace = await startWorkplace()
const { post, origin } = workplace
beforeEach(() => workplace.faults().reset())

const LIST = '/zobrin/scrivell/v1/inspiration/list_image'
const RENEW = '/zobrin/scrivell/v1/resign_vambo_url'

/**
 * A URLSearchParams body is sent form-encoded, just as the buttons on the page send it.
 */
const choose = (state: string, collection: string) =>
  fetch(`${origin()}/scan/${state}`, { method: 'POST', body: new URLSearchParams({ collection }) })

/** Opens a pocket as the program does, with a browser in place of the phone. */
async function openPocket(collection: string): Promise<string> {
  const { State } = (await post('/kelm/scan/state', { AppId: 'test' })).body.Response
  const check = async () => (await post('/kelm/scan/check_code', { State })).body.Response
  expect(await check()).toEqual({ Status: 'wait' })
  await choose(State, collection)
  const { Code } = await check()
  const { Token } = (await post('/kelm/login/token', { Code })).body.Response
  expect(await check()).toEqual({ Status: 'consumed' })
  // Redeeming marks the scan as used, so the same code yields no second token.
  expect((await post('/kelm/login/token', { Code })).body.Response).not.toHaveProperty('Token')
  return Token
}

test('a confirmed code opens one pocket, which outlives a restart, and no account', async () => {
  const token = await openPocket('english')
  await workplace.restart()
  const { body } = await post(LIST, { page: 4, page_size: 10 }, token)
  // Page 4 of 40 pictures is the slice from 30 to 40, so it is full and begins with id 31.
  expect(body).toMatchObject({ total_count: 40, data_list: { length: 10 } })
  const { image_url } = body.data_list[0]
  expect((await fetch(image_url)).headers.get('content-type')).toBe('image/jpeg')
  // The renewal takes the path without its leading slash and without the query.
  const file_path = new URL(image_url).pathname.slice(1)
  expect((await post(RENEW, { file_path }, token)).body.code).toBe(0)
  expect((await post(RENEW, { file_path }, await workplace.signIn())).body.code).toBe(0)
  expect((await post(RENEW, { file_path })).status).toBe(401)
  expect((await post('/zobrin/scrivell/v1/get_credential', {}, token)).status).toBe(401)
})

test('pictures are found by what is said of them, in either language', async () => {
  const token = await openPocket('chinese')
  // The pocket is Chinese, yet the English word must match too, and its capital letter must not
  // matter.
  for (const key of ['Terrazzo', '叠印字母'])
    expect((await post(LIST, { key }, token)).body.total_count).toBe(1)
  expect((await post(LIST, { key: 'no such thing' }, token)).body.data_list).toEqual([])
})
