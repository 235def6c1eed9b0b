/*
 * Drives the login form with fake timers, a stubbed window.api and mocked steps, and checks its
 * rules for sending codes, the countdown, the agreement, the choice of identity and late answers.
 * Mocks and timers are set up anew for each test, while the forms share one effect scope.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useLoginForm } from './useLoginForm'

const api = {
  getPhoneCode: vi.fn(),
  phoneLogin: vi.fn(),
  switchRole: vi.fn(),
  events: { on: vi.fn(), off: vi.fn() },
}
const steps = {
  t: (key: string) => key,
  showCaptcha: vi.fn(),
  confirmAgreement: vi.fn(),
  chooseRole: vi.fn(),
  handleLoginSuccess: vi.fn(),
}
const proof = { Ticket: 't', Randstr: 'r' }
/**
 * useCountdown registers a clean-up with the current scope, so the form is created inside one
 * here, in place of a component.
 */
const scope = effectScope()

beforeEach(() => {
  vi.useFakeTimers()
  // This drops configured answers too, so the defaults for the captcha and the agreement have to
  // be set after it.
  vi.resetAllMocks()
  vi.stubGlobal('window', { api })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  steps.showCaptcha.mockResolvedValue(proof)
  steps.confirmAgreement.mockResolvedValue(true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const openForm = () => {
  const login = scope.run(() => useLoginForm(steps))!
  // The blanks around both values must not reach a request, since the form trims them first.
  Object.assign(login.form, { phone: ' 13800000001 ', code: ' 123456 ' })
  return login
}

// The first number fails on its second digit, which must be 3 to 9, the second because it has ten
// digits instead of eleven.
test.each(['12800000001', '1380000000'])('no captcha is shown for %s', async (phone) => {
  const login = openForm()
  login.form.phone = phone
  await login.handleSendCode()
  expect(login.loginError.value).toBe('login.errors.invalidPhone')
  expect(steps.showCaptcha).not.toHaveBeenCalled()
})

test('the countdown runs from the passed captcha on and ends early when sending fails', async () => {
  const login = openForm()
  let refuse = (_error: Error) => {}
  api.getPhoneCode.mockReturnValueOnce(new Promise((_, reject) => (refuse = reject)))
  const sending = login.handleSendCode()
  // Lets the captcha's promise settle and the interval tick once, so 60 has become 59.
  await vi.advanceTimersByTimeAsync(1000)
  expect(api.getPhoneCode).toHaveBeenCalledWith({ Phone: '13800000001', ...proof, Source: 30 })
  expect(login.countDown.value).toBe(59)
  refuse(new Error('too often'))
  await sending
  expect([login.countDown.value, login.loginError.value]).toEqual([0, 'too often'])

  await login.handleSendCode()
  // Sixty ticks bring the count from 60 to 0 by itself; the mock's undefined answer counts as a
  // code that was sent.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([login.countDown.value, login.loginError.value]).toEqual([0, ''])
})

test('nobody signs in without the agreement', async () => {
  const login = openForm()
  // Refuses just once, so the second attempt below gets the default consent.
  steps.confirmAgreement.mockResolvedValueOnce(false)
  await login.handleLogin()
  expect([api.phoneLogin.mock.calls.length, login.form.privacyAccepted]).toEqual([0, false])

  api.phoneLogin.mockResolvedValue({ Token: 'x' })
  await login.handleLogin()
  const request = { Phone: '13800000001', PhoneCode: '123456', Source: 30 }
  expect(api.phoneLogin).toHaveBeenCalledWith(request)
  expect(login.form.privacyAccepted).toBe(true)
  expect(steps.handleLoginSuccess).toHaveBeenCalledOnce()
})

test('an account with several identities is signed in with the chosen one', async () => {
  const login = openForm()
  const RoleList = [{ UserId: 1 }, { UserId: 2 }]
  api.phoneLogin.mockResolvedValue({ LoginTicket: 'ticket', RoleList })
  await login.handleLogin()
  // chooseRole has no answer set yet and gives undefined, which counts as leaving without a
  // choice.
  expect(steps.handleLoginSuccess).not.toHaveBeenCalled()

  steps.chooseRole.mockResolvedValue(RoleList[1])
  await login.handleLogin()
  const choice = { LoginTicket: 'ticket', UserId: 2, RoleInfo: { UserId: 2 } }
  expect(api.switchRole).toHaveBeenCalledWith(choice)
  expect(steps.handleLoginSuccess).toHaveBeenCalledOnce()
})

test('what comes late for a form that started over changes nothing', async () => {
  const login = openForm()
  let refuse = (_error: Error) => {}
  api.phoneLogin.mockReturnValue(new Promise((_, reject) => (refuse = reject)))
  const signingIn = login.handleLogin()
  // Gets the attempt past the agreement and into phoneLogin. Otherwise startOver would end it
  // before any request was made, and there would be no late answer to test.
  await vi.advanceTimersByTimeAsync(0)
  login.startOver()
  refuse(new Error('wrong code'))
  await signingIn
  expect([login.loginError.value, login.loginLoading.value]).toEqual(['', false])
})
