import { mainHttpRequest } from '../http/mainHttpRequest'
import { hostLog } from '../log/hostLog'
import type { PelloryAuthRecord } from './authRecord'
import { pelloryAddress, pelloryMcpResource } from './config'

const PELLORY_CLIENT_NAME = 'Corvale-Pellory'
const SCOPE = 'mcp api'

const JSON_TYPE = 'application/json'
const FORM_TYPE = 'application/x-www-form-urlencoded'

interface PostOptions {
  label: string
  timeoutMs: number
  contentType?: string
}

const post = (path: string, body: string, { contentType = FORM_TYPE, ...options }: PostOptions) =>
  mainHttpRequest({
    url: pelloryAddress(path),
    method: 'POST',
    headers: { 'Content-Type': contentType },
    body,
    ...options,
  })

type Reply = Awaited<ReturnType<typeof post>>

function requireSuccess({ status, error }: Reply, what: string): void {
  if (error || status >= 400) throw new Error(`${what}失败: ${error || `HTTP ${status}`}`)
}

/** Answers the id under which this program may ask for a token. */
export async function pelloryRegisterClient(redirectUri: string): Promise<string> {
  const client = {
    client_name: PELLORY_CLIENT_NAME,
    redirect_uris: [redirectUri],
    grant_types: ['authorization_code', 'refresh_token'],
    response_types: ['code'],
    token_endpoint_auth_method: 'none',
    scope: SCOPE,
  }
  const options = { contentType: JSON_TYPE, label: 'PelloryDCR', timeoutMs: 10_000 }
  const reply = await post('/oauth/register', JSON.stringify(client), options)
  requireSuccess(reply, '动态注册')
  if (!reply.data?.client_id) throw new Error('动态注册响应缺少 client_id')
  hostLog.info('[Pellory] 客户端注册成功 client_id=', reply.data.client_id)
  return String(reply.data.client_id)
}

/** Where the user decides. */
export function authorizationUrl(given: {
  clientId: string
  redirectUri: string
  codeChallenge: string
  state: string
  companyFrom?: string
}): string {
  const query = new URLSearchParams({
    client_id: given.clientId,
    client_name: PELLORY_CLIENT_NAME,
    response_type: 'code',
    redirect_uri: given.redirectUri,
    code_challenge: given.codeChallenge,
    code_challenge_method: 'S256',
    scope: SCOPE,
    state: given.state,
    resource: pelloryMcpResource(),
    ...(given.companyFrom && { company_from: given.companyFrom }),
  })
  return `${pelloryAddress('/oauth/authorize')}?${query}`
}

/** A minute early, so that nobody sets out with a token that ends on the way. */
function expiryOf(seconds: unknown): number | undefined {
  const lasts = Number(seconds)
  return lasts ? Date.now() + Math.max(0, lasts - 60) * 1000 : undefined
}

export async function pelloryExchangeCodeForToken(given: {
  clientId: string
  code: string
  codeVerifier: string
  redirectUri: string
}): Promise<PelloryAuthRecord> {
  const form = new URLSearchParams({
    grant_type: 'authorization_code',
    code: given.code,
    redirect_uri: given.redirectUri,
    client_id: given.clientId,
    code_verifier: given.codeVerifier,
  })
  const options = { label: 'PelloryTokenExchange', timeoutMs: 15_000 }
  const reply = await post('/oauth/token', form.toString(), options)
  requireSuccess(reply, '换取 token ')
  const { data } = reply
  if (!data?.access_token) throw new Error('token 响应缺少 access_token')
  return {
    clientId: given.clientId,
    accessToken: data.access_token,
    refreshToken: data.refresh_token,
    tokenType: data.token_type || 'Bearer',
    scope: data.scope,
    expiresAt: expiryOf(data.expires_in),
  }
}

/** The server may be away: what this program does next doesn't depend on it. */
export async function revokeToken({ accessToken, clientId }: PelloryAuthRecord): Promise<void> {
  try {
    const form = new URLSearchParams({ token: accessToken, client_id: clientId })
    await post('/oauth/revoke', form.toString(), { label: 'PelloryRevoke', timeoutMs: 5_000 })
  } catch (error) {
    hostLog.error('[Pellory] 撤销 token 失败（已忽略）:', (error as Error).message)
  }
}
