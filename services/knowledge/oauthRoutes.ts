/*
 * Leads a program from registration to a token in the manner of OAuth with PKCE. The program
 * registers its loopback addresses, the browser opens the consent page, and the posted answer
 * sends the browser back with a code or an error. The program then trades the code for a token and
 * may revoke it later. Both authorize routes rely on `readRequest`, which reads everything from
 * the query.
 */
import { Hono } from 'hono'
import type { Context } from 'hono'
import { consentPage, invalidPage } from './consentPage'
import type { Grants } from './grants'

/** Of programs on the user's machine, which wait for the browser there. */
const isLoopback = (address: unknown) =>
  typeof address === 'string' && /^http:\/\/127\.0\.0\.1:\d+\//.test(address)

/** The knowledge base's sign-in: programs register themselves, the user decides. */
export function oauthRoutes(grants: Grants) {
  const app = new Hono()

  app.post('/oauth/register', async (c) => {
    const { client_name: name = '', redirect_uris: redirectUris } = await c.req.json()
    // `every` is true for an empty list, hence the separate check of the length.
    if (!Array.isArray(redirectUris) || !redirectUris.every(isLoopback) || !redirectUris.length)
      return c.json({ error: 'invalid_redirect_uri' }, 400)
    return c.json({ client_id: grants.register({ name: String(name), redirectUris }) }, 201)
  })

  /** Undefined when nobody knows the program, or where it waits: then there is no way back either. */
  function readRequest(c: Context) {
    const query = c.req.query()
    const { client_id: clientId = '', redirect_uri: redirectUri = '', state = '' } = query
    const client = grants.clientOf(clientId)
    // The address must equal a registered one to the letter, port included, before anything is
    // sent to it.
    if (!client?.redirectUris.includes(redirectUri)) return undefined
    const goBack = (answer: Record<string, string>) =>
      c.redirect(`${redirectUri}?${new URLSearchParams({ ...answer, state })}`)
    // `resource` has to name `/mcp` at the very origin that this request came to.
    const isComplete =
      query.response_type === 'code' &&
      query.code_challenge_method === 'S256' &&
      query.resource === new URL('/mcp', c.req.url).href
    const { code_challenge: codeChallenge = '', company_from: company = '' } = query
    // Falsy when something is missing, which differs from an undefined request: here the program
    // is known and can be told.
    const access = isComplete && codeChallenge && { clientId, redirectUri, codeChallenge, company }
    return { client, goBack, access, company }
  }

  app.get('/oauth/authorize', (c) => {
    const request = readRequest(c)
    const languages = c.req.header('accept-language')
    if (!request) return c.html(invalidPage(languages), 400)
    if (!request.access) return request.goBack({ error: 'invalid_request' })
    return c.html(consentPage(request.client.name, request.company, languages))
  })

  app.post('/oauth/authorize', async (c) => {
    // The form posts to the page's own address, so the query is still there and is checked anew.
    const request = readRequest(c)
    // Another site could allow in the user's name.
    const isOwnPage = c.req.header('origin') === new URL(c.req.url).origin
    if (!request?.access || !isOwnPage)
      return c.html(invalidPage(c.req.header('accept-language')), 400)
    const { answer } = await c.req.parseBody()
    // Whatever isn't exactly `allow` counts as a refusal, a missing answer too.
    return request.goBack(
      answer === 'allow' ? { code: grants.issueCode(request.access) } : { error: 'access_denied' },
    )
  })

  const formOf = async (c: Context) =>
    Object.fromEntries(new URLSearchParams(await c.req.text())) as Record<string, string>

  app.post('/oauth/token', async (c) => {
    const form = await formOf(c)
    if (form.grant_type !== 'authorization_code')
      return c.json({ error: 'unsupported_grant_type' }, 400)
    const { code = '', client_id: clientId = '', redirect_uri: redirectUri = '' } = form
    const { code_verifier: verifier = '' } = form
    const granted = grants.redeem(code, { clientId, redirectUri, verifier })
    // `redeem` doesn't say what was wrong, so an expired code and a wrong verifier look alike to
    // the program.
    if (!granted) return c.json({ error: 'invalid_grant' }, 400)
    return c.json({
      access_token: granted.token,
      token_type: 'Bearer',
      scope: 'mcp api',
      expires_in: granted.seconds,
    })
  })

  app.post('/oauth/revoke', async (c) => {
    const { token = '', client_id: clientId = '' } = await formOf(c)
    grants.revoke(token, clientId)
    // The reply is the same whether or not a token was removed.
    return c.body(null, 200)
  })
  return app
}
