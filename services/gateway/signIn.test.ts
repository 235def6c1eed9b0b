/*
 * Runs the phone sign-in against a started workplace over HTTP: a code sent to a phone is traded
 * for a redirect address, that address for a token, and the token for the user's data. All tests
 * share one workplace and only its faults are reset between them, so each test that writes out a
 * phone number uses one of its own.
 */
import { get } from 'node:http'
import { beforeEach, expect, test } from 'vitest'
import { startWorkplace } from '../testing/workplace'

const workplace = await startWorkplace()
const { post, logIn, redeem, sendCode, signIn } = workplace
beforeEach(() => workplace.faults().reset())

const userInfo = (token: string) => post('/zobrin/token/v1/userinfo', { token }, token)

test('a code signs in once, and the sign-in outlives a restart', async () => {
  const phone_code = await sendCode('13800000001')
  const request = { grant_type: 'phone', state: 's1', phone: '13800000001', corp_code: '1001' }
  // One wrong guess must leave the code usable, because the right one is sent next and has to
  // succeed.
  expect((await post('/oauth2/login', { ...request, phone_code: '000000' })).status).toBe(400)

  const reply = await post('/oauth2/login', { ...request, phone_code })
  expect(new URL(reply.body.redirect_url).searchParams.get('state')).toBe('s1')
  expect((await post('/oauth2/login', { ...request, phone_code })).status).toBe(400)

  const { Token, RoleList } = await redeem(reply.body.redirect_url)
  expect(RoleList).toMatchObject([{ CorpCode: '1001' }])
  await workplace.restart()
  const { body } = await userInfo(Token)
  expect(body).toMatchObject({ code: 0, data: { user_id: RoleList[0].UserId } })
})

test('a code can not be found by trying', async () => {
  const phone = '13800000007'
  const phone_code = await sendCode(phone)
  const guess = (code: string) =>
    post('/oauth2/login', { grant_type: 'phone', phone, phone_code: code, corp_code: '1001' })
  // Five misses use up the code, so the sixth request fails although its code is right.
  for (let count = 0; count < 5; count++) await guess('000000')
  expect((await guess(phone_code)).status).toBe(400)
})

test('nobody reaches the services under another name', async () => {
  const { port } = new URL(workplace.origin())
  const status = await new Promise((resolve) =>
    get({ port, host: '127.0.0.1', headers: { host: `evil.test:${port}` } }, (response) =>
      resolve(response.resume().statusCode),
    ),
  )
  expect(status).toBe(421)
})

test.each([{}, { ticket: 'made-up' }, { ticket: 'made-up', rand_str: 'x' }])(
  'no code is sent for the captcha %j',
  async (captcha) => {
    const { status } = await post('/oauth2/phone_code', { phone: '13800000002', ...captcha })
    expect(status).toBe(400)
  },
)

test('an account with several identities chooses one, under the state of its sign-in', async () => {
  workplace.faults().set({ severalIdentities: true })
  const { login_ticket, role_list } = await logIn('13800000003')
  const student = role_list.find((role: { UserLabel: string }) => role.UserLabel === 'student')
  const choice = { login_ticket, user_id: student.UserId }
  const { body } = await post('/oauth2/login/select_role', choice)
  // The choice carries no state, so it has to come from the login behind the ticket.
  expect(new URL(body.redirect_url).searchParams.get('state')).toBe('s1')
  const { Token } = await redeem(body.redirect_url)
  expect((await userInfo(Token)).body.data.user_id).toBe(student.UserId)
  expect((await post('/oauth2/login/select_role', choice)).status).toBe(400)
})

test('only tokens that were issued open an account, until they expire', async () => {
  const token = await signIn()
  // The names constructor and __proto__ exist on every ordinary object, so a careless lookup would
  // find something there.
  for (const made of ['', 'made-up', 'constructor', '__proto__', 'fakeid-1'])
    expect((await userInfo(made)).status).toBe(401)
  workplace.faults().set({ expireTokens: true })
  expect((await userInfo(token)).status).toBe(401)
})

test('an account of another school alone lists no identity of the asked one', async () => {
  workplace.faults().set({ otherSchoolOnly: true })
  const { role_list } = await logIn('13800000004')
  expect(role_list).toMatchObject([{ CorpCode: '2002' }])
})
