import { randomBytes } from 'node:crypto'
import type { RoleItem } from '../../../shared/auth'
import type {
  CaptchaProof,
  LoginResult,
  RoleRequest,
  TokenReply,
} from '../../../shared/hostServices'
import { hostLog } from '../log/hostLog'
import { getAuthConfig } from './authConfig'
import {
  parseCodeFromRedirectUrl,
  postToGateway,
  text,
  unwrapLoginResult,
  unwrapOAuth2Result,
} from './gateway'
import { reportingLoginFail } from './loginFailure'
import { forgetLoginState, pendingChoice, rememberLoginState } from './loginTickets'
import { persistLogin } from './persistLogin'

const NO_AVAILABLE_ROLE_MESSAGE = '该手机号暂无可用的登录身份，请联系管理员确认后重试'
const MISSING_SCHOOL_CODE_MESSAGE = '登录配置缺失，请联系管理员'

/** The two ways to sign in differ only in these. */
const FLOWS = {
  phone: {
    stage: 'phone_login',
    label: '手机号登录',
    redirectLabel: () => text('auth.label.phoneLogin'),
  },
  email: { stage: 'email_login', label: '邮箱登录', redirectLabel: () => '邮箱登录' },
} as const

function resolveOAuth2ClientId(): string {
  const clientId = getAuthConfig().crvDesktopClientId?.trim()
  if (!clientId) throw new Error(text('auth.missingClientId'))
  return clientId
}

function resolveLoginSchoolCode(): string {
  const code = String(getAuthConfig().loginSchoolCode ?? '').trim()
  if (code) return code
  hostLog.error('[Auth] 登录被拒绝：config.json 缺少 loginSchoolCode，无法限定登录学校')
  throw new Error(MISSING_SCHOOL_CODE_MESSAGE)
}

const rolesOfSchool = (roles: RoleItem[] | undefined) => {
  const code = resolveLoginSchoolCode()
  return (roles ?? []).filter((role) => String(role.CorpCode) === code)
}

function assertSchoolMatched(roles: RoleItem[] | undefined): void {
  if (rolesOfSchool(roles).length > 0) return
  hostLog.warn('[Auth] 登录：无可用的学校身份（school_code 不匹配）')
  throw new Error(NO_AVAILABLE_ROLE_MESSAGE)
}

async function codeToToken(code: string): Promise<TokenReply> {
  const body = { ClientId: resolveOAuth2ClientId(), Code: code }
  const result = await postToGateway('/login/token', body, 'OAuth2换Token')
  const reply = unwrapLoginResult(result, text('auth.label.exchangeCredential'))
  if (!reply.Token) throw new Error('登录失败：未返回有效登录凭证')
  return reply as TokenReply
}

async function finish(code: string, chosen?: RoleItem): Promise<TokenReply> {
  const reply = await codeToToken(code)
  assertSchoolMatched(reply.RoleList)
  await persistLogin(reply, chosen)
  return reply
}

async function sendCode(path: string, account: object, proof: CaptchaProof, label: string) {
  const body = {
    client_id: resolveOAuth2ClientId(),
    ...account,
    ticket: proof.Ticket,
    rand_str: proof.Randstr,
  }
  return unwrapOAuth2Result(await postToGateway(path, body, label), text('auth.label.sendCode'))
}

async function oauth2Login(flow: keyof typeof FLOWS, account: object): Promise<LoginResult> {
  const { label, redirectLabel } = FLOWS[flow]
  const clientId = resolveOAuth2ClientId()
  const schoolCode = resolveLoginSchoolCode()
  const state = randomBytes(32).toString('hex')
  const body = {
    response_type: 'code',
    no_redirect: true,
    client_id: clientId,
    grant_type: flow,
    state,
    ...account,
    corp_code: schoolCode,
  }
  const result = await postToGateway('/oauth2/login', body, label)
  let reply: Record<string, any>
  try {
    reply = unwrapOAuth2Result(result, label)
  } catch (error) {
    const hasNoRole = (error as Error).message.includes('没有可用的身份')
    throw hasNoRole ? new Error(NO_AVAILABLE_ROLE_MESSAGE) : error
  }
  if (reply.login_ticket) {
    assertSchoolMatched(reply.role_list)
    // Only identities of the configured school may be chosen, so no others are offered.
    const roles = rolesOfSchool(reply.role_list)
    rememberLoginState(reply.login_ticket, { state, roles })
    hostLog.info(`[Auth] ${label}需选择身份，roleCount=${roles.length}`)
    return { LoginTicket: reply.login_ticket, RoleList: roles }
  }
  return finish(parseCodeFromRedirectUrl(reply.redirect_url ?? '', state, redirectLabel()))
}

async function chooseRole(request: RoleRequest): Promise<TokenReply> {
  const ticket = request.LoginTicket?.trim()
  if (!ticket) throw new Error('选择身份失败：缺少 login_ticket，请重新登录')
  const label = text('auth.label.selectIdentity')
  const choice = pendingChoice(ticket)
  if (!choice) throw new Error(text('auth.failedStateMismatch', { label }))
  const role = choice.roles.find((one) => String(one.UserId) === String(request.UserId))
  if (!role) throw new Error(NO_AVAILABLE_ROLE_MESSAGE)

  const body = { login_ticket: ticket, user_id: request.UserId, no_redirect: true }
  const result = await postToGateway('/oauth2/login/select_role', body, 'OAuth2选择身份')
  const reply = unwrapOAuth2Result(result, label)
  forgetLoginState(ticket)
  return finish(parseCodeFromRedirectUrl(reply.redirect_url ?? '', choice.state, label), role)
}

export const getPhoneCode = (request: CaptchaProof & { Phone: string }) =>
  reportingLoginFail('get_phone_code', () =>
    sendCode('/oauth2/phone_code', { phone: request.Phone }, request, 'OAuth2发送验证码'),
  )

export const getEmailCode = (request: CaptchaProof & { Email: string }) =>
  reportingLoginFail('get_email_code', () =>
    sendCode('/oauth2/email_code', { email: request.Email }, request, 'OAuth2发送邮箱验证码'),
  )

export const phoneLogin = (request: { Phone: string; PhoneCode: string }) =>
  reportingLoginFail('phone_login', () =>
    oauth2Login('phone', { phone: request.Phone, phone_code: request.PhoneCode }),
  )

export const emailLogin = (request: { Email: string; EmailCode: string }) =>
  reportingLoginFail('email_login', () =>
    oauth2Login('email', { email: request.Email, email_code: request.EmailCode }),
  )

export const switchRole = (request: RoleRequest) =>
  reportingLoginFail('switch_role', () => chooseRole(request))
