/*
 * Serves sign-in by phone or email in steps that hand over from one to the next. A captcha buys a
 * verification code, and the code buys either a redirect or, if the school isn't clear about who
 * it is, a ticket and a list to choose from. The redirect carries a grant that is then exchanged
 * for a token. Codes, tickets and grants live in memory for each call of gatewayRoutes, so a
 * restart forgets sign-ins under way.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { Accounts, Identity } from '../accounts'
import { SCHOOL } from '../accounts'
import type { Captcha } from '../captcha/routes'
import type { ServiceContext } from '../context'
import { createCodes } from './codes'

/** In both languages, since a request doesn't say which one its user reads. */
const REFUSALS = {
  captcha: '人机验证未通过，请重新获取验证码 (Please pass the captcha again)',
  code: '验证码错误或已过期 (The code is wrong or has expired)',
  ticket: '登录凭据已失效，请重新登录 (Please sign in again)',
  grant: '授权码无效，请重新登录 (Please sign in again)',
}

/**
 * Describes the body for the compiler only; nothing checks it at run time. The grant type decides
 * which pair of contact and code is read.
 */
interface LoginRequest {
  grant_type: 'phone' | 'email'
  state: string
  corp_code: string
  phone?: string
  phone_code?: string
  email?: string
  email_code?: string
}

/** Replies of success carry no text at all: the client takes any for a failure. */
export function gatewayRoutes(context: ServiceContext, accounts: Accounts, captcha: Captcha) {
  const { faults, say, origin } = context
  const codes = createCodes()
  /** Sign-ins that wait for a choice, with the state that their answer must carry. */
  const tickets = new Map<string, { state: string; identities: Identity[] }>()
  /** Authorisation codes on their way to a token. */
  const grants = new Map<string, { identity: Identity; all: Identity[] }>()
  const app = new Hono()

  // Keeps all identities beside the chosen one, because the token reply lists them too.
  function redirectFor(identity: Identity, all: Identity[], state: string): string {
    const code = randomUUID()
    grants.set(code, { identity, all })
    return `${origin()}/signed-in?${new URLSearchParams({ code, state })}`
  }

  const refusal = (text: string) => ({ error: 'access_denied', error_description: text })

  const sendCode = (field: 'phone' | 'email') =>
    app.post(`/oauth2/${field}_code`, async (c) => {
      const body = await c.req.json()
      // Comes before the captcha is redeemed, so a refusal set for testing uses up no captcha and
      // issues no code.
      if (faults.current.refuseSignIn) return c.json(refusal(faults.current.refuseSignIn), 400)
      if (!captcha.redeem(body.ticket, body.rand_str)) return c.json(refusal(REFUSALS.captcha), 400)
      say(`Verification code for ${body[field]}: ${codes.issue(body[field])}`)
      return c.json({})
    })
  sendCode('phone')
  sendCode('email')

  app.post('/oauth2/login', async (c) => {
    const body = await c.req.json<LoginRequest>()
    if (faults.current.refuseSignIn) return c.json(refusal(faults.current.refuseSignIn), 400)
    const contact = (body.grant_type === 'phone' ? body.phone : body.email) ?? ''
    const code = (body.grant_type === 'phone' ? body.phone_code : body.email_code) ?? ''
    // A right code is used up here, so the choice of an identity later rests on the ticket alone.
    if (!codes.redeem(contact, code)) return c.json(refusal(REFUSALS.code), 400)

    const identities = accounts.identitiesOf(contact)
    // Counts only identities of the school asked for: with three in all and one of them there,
    // nobody has to choose, but two there lead to a ticket.
    const own = identities.filter((identity) => identity.CorpCode === body.corp_code)
    if (own.length === 1 || faults.current.unaskedIdentity)
      return c.json({ redirect_url: redirectFor(own[0]!, identities, body.state) })
    const ticket = randomUUID()
    tickets.set(ticket, { state: body.state, identities })
    return c.json({ login_ticket: ticket, role_list: identities })
  })

  app.post('/oauth2/login/select_role', async (c) => {
    const { login_ticket: ticket, user_id: userId } = await c.req.json()
    const waiting = tickets.get(ticket)
    // Compares as text, so an id sent as the number 42 finds "42".
    const identity = waiting?.identities.find((one) => one.UserId === String(userId))
    if (!waiting || !identity) return c.json(refusal(REFUSALS.ticket), 400)
    // Happens only after a match, so an unknown id leaves the ticket usable for another try.
    tickets.delete(ticket)
    return c.json({ redirect_url: redirectFor(identity, waiting.identities, waiting.state) })
  })

  app.post('/login/token', async (c) => {
    const { Code: code } = await c.req.json()
    const grant = grants.get(code)
    // Unlike the routes above, this one reports failure inside a reply of status 200.
    if (!grant) return c.json({ Response: { Error: { Message: REFUSALS.grant } } })
    // Makes the grant serve once; a repeated exchange gets the error.
    grants.delete(code)
    const Token = accounts.issueToken(grant.identity)
    const inSchool = grant.all.filter((one) => one.CorpCode === SCHOOL.code)
    return c.json({ Response: { Token, RoleList: inSchool } })
  })
  return app
}
