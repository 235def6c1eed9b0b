/*
 * Makes the gateway calls for signing in by a scanned code. They build on one another:
 * fetchScanState yields a state, getUnlimitedQRCode draws it as a picture, checkScanCode asks what
 * became of it, and exchangeTokenByCode trades the code from a successful scan for a token. Each
 * reads the configuration anew and goes through send, which throws on an error or a status outside
 * 200 to 299. Nothing is kept between calls, so the caller has to hold the state and the code.
 */
import type { HttpRequestParams } from '../../../shared/http'
import type { AppConfig } from '../../../shared/hostServices'
import { TEST_ENV_HOST_MARKER } from '../../backend/currentEnv'
import { t } from '../../i18n'
import { describeForLog } from './describeForLog'

const QR_WIDTH = 300
const SCAN_PAGE = 'pages/meetlogin/meetlogin'

interface GatewayReply {
  State?: string
  Status?: string
  Code?: string
  Token?: string
  Error?: { Message?: string }
}

const text = (key: string, values = {}) => t(`inspiration.pocket.${key}`, values)

/** The gateway's prefix stands once, also when its base address ends in it. */
export function buildKelmUrl(base: string, path: string): string {
  const trimmed = base.trim().replace(/\/+$/, '')
  return trimmed.replace(/\/kelm$/, '') + path
}

async function readConfig(): Promise<AppConfig & { crvDesktopClientId: string }> {
  const config = await window.api.getAppConfig()
  const crvDesktopClientId = config.crvDesktopClientId?.trim()
  if (!config.kelmUrl?.trim()) throw new Error(text('errorKelmUrlMissing'))
  if (!crvDesktopClientId) throw new Error(text('errorAppIdMissing'))
  return { ...config, crvDesktopClientId }
}

/** A refusal here says nothing about the user's sign-in. */
async function send(
  { kelmUrl }: AppConfig,
  path: string,
  body: object,
  failure: string,
  more: Pick<HttpRequestParams, 'headers' | 'responseType'> = {},
): Promise<unknown> {
  // The merged headers stand after `more`, whose own headers would otherwise replace the content
  // type.
  const request = {
    url: buildKelmUrl(kelmUrl, path),
    method: 'POST',
    body: JSON.stringify(body),
    ...more,
    headers: { 'Content-Type': 'application/json', ...more.headers },
  }
  // Logs the body as an object, not as JSON text: describeForLog masks by property name and can't
  // look inside a string.
  console.debug('[inspiration-auth] ⟶', path, describeForLog({ ...request, body }))
  const { status, data, error } = await window.api.httpRequest({
    ...request,
    authScope: 'inspiration',
  })
  console.debug('[inspiration-auth] ⟵', path, status, describeForLog(data), error ?? '')
  if (error) throw new Error(error)
  if (status < 200 || status >= 300) throw new Error(text(failure, { status }))
  return data
}

/** Some gateways wrap what they say. */
const unwrapKelmResponse = (data: unknown): GatewayReply => {
  const reply = data as (GatewayReply & { Response?: GatewayReply }) | null | undefined
  return reply?.Response ?? reply ?? {}
}

/** Names one attempt to sign in. */
export async function fetchScanState(): Promise<string> {
  const config = await readConfig()
  const body = { AppId: config.crvDesktopClientId }
  const data = await send(config, '/kelm/scan/state', body, 'errorApplyStateFailed')
  const { State, Error: refusal } = unwrapKelmResponse(data)
  if (refusal?.Message || !State) throw new Error(refusal?.Message || text('errorStateMissing'))
  return State
}

/** The code to be scanned, as the address of a picture. */
export async function getUnlimitedQRCode(state: string): Promise<string> {
  const config = await readConfig()
  // One marker in the address picks both the app id and EnvVersion, so the two change together.
  const isTest = config.kelmUrl.toLowerCase().includes(TEST_ENV_HOST_MARKER)
  const body = {
    AppId: isTest ? config.pocketTrialAppId : config.pocketAppId,
    Scene: state,
    Page: SCAN_PAGE,
    Width: QR_WIDTH,
    AutoColor: false,
    IsHyaline: true,
    CheckPath: false,
    EnvVersion: isTest ? 'trial' : 'release',
  }
  const { anonymousToken } = config
  const data = await send(
    config,
    '/kelm/parlo/getUnlimitedQRCode',
    body,
    'errorQrCodeFailed',
    // Nobody is signed in there yet.
    { headers: { Authorization: anonymousToken, token: anonymousToken }, responseType: 'base64' },
  )
  // Bare base64 gets a prefix and a complete data address passes as it is. An empty answer gives
  // an empty string and doesn't throw, so the caller has to expect one.
  const picture = String(data || '')
  return !picture || picture.startsWith('data:') ? picture : `data:image/png;base64,${picture}`
}

type ScanAction = 'pending' | 'expired' | 'consumed' | { code: string }

/** What has become of a code; anything unheard of may still end well. */
function resolveScanAction({ Status, Code }: GatewayReply): ScanAction {
  // A success without a code counts as pending too, since there is nothing to exchange yet.
  if (Status === 'expired' || Status === 'consumed') return Status
  return Status === 'success' && Code ? { code: Code } : 'pending'
}

export async function checkScanCode(state: string): Promise<ScanAction> {
  const config = await readConfig()
  const body = { AppId: config.crvDesktopClientId, State: state }
  // A failed request throws and is not reported as 'pending'; whether to ask again is up to the
  // caller.
  const data = await send(config, '/kelm/scan/check_code', body, 'errorQueryStateFailed')
  return resolveScanAction(unwrapKelmResponse(data))
}

export async function exchangeTokenByCode(code: string): Promise<string> {
  const config = await readConfig()
  const body = { ClientId: config.crvDesktopClientId, Code: code }
  const data = await send(config, '/kelm/login/token', body, 'errorExchangeTokenFailed')
  const { Token } = unwrapKelmResponse(data)
  // An answer without a token counts as a failure, so callers never receive an empty one.
  if (!Token) throw new Error(text('errorTokenMissing'))
  return Token
}
