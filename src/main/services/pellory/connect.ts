import type { PelloryConnectRequest, PelloryConnectResult } from '../../../shared/hostServices'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { bringForward } from '../system/bringForward'
import { writePelloryAuth } from './authRecord'
import { closePelloryCallbackServer, startOAuthCallbackServer } from './callbackServer'
import { getPelloryConfig } from './config'
import { matchMcpEntry } from './mcpEntry'
import {
  authorizationUrl,
  pelloryExchangeCodeForToken,
  pelloryRegisterClient,
} from './oauthRequests'
import { createFlow } from './pendingFlow'
import type { PelloryFlow } from './pendingFlow'
import { computeCodeChallengeS256, generateRandomBase64Url } from './randomValues'

const TIME_LIMIT_MS = 300_000

let pelloryPendingFlow: PelloryFlow | undefined

/** Leads the user to the browser; the callback brings the flow to its end. */
async function authorize(
  flow: PelloryFlow,
  { companyFrom, timeoutMs = 0 }: PelloryConnectRequest,
): Promise<void> {
  const codeVerifier = generateRandomBase64Url(32)
  const state = generateRandomBase64Url(16)
  let clientId = ''
  let isAccepted = false

  async function exchange(code: string): Promise<void> {
    const token = await pelloryExchangeCodeForToken({ clientId, code, codeVerifier, redirectUri })
    if (flow.isOver()) return
    const record = { ...token, companyFrom: companyFrom || undefined, enabled: true }
    writePelloryAuth(record)
    matchMcpEntry(record)
    flow.succeed(record)
    bringForward(getPelloryConfig().getMainWindow())
  }

  const { server, redirectUri } = await startOAuthCallbackServer({
    state,
    isWaiting: () => !isAccepted && !flow.isOver(),
    async accept(code) {
      isAccepted = true
      await exchange(code).catch(flow.fail)
      return flow.result
    },
    fail: flow.fail,
  })
  void flow.ended.then(() => closePelloryCallbackServer(server))
  if (flow.isOver()) return

  clientId = await pelloryRegisterClient(redirectUri)
  if (flow.isOver()) return
  const codeChallenge = computeCodeChallengeS256(codeVerifier)
  const url = authorizationUrl({ clientId, redirectUri, codeChallenge, state, companyFrom })
  hostLog.info(`[Pellory] 打开授权 URL: ${url.slice(0, 120)}...`)
  await getShell().opener.openExternal(url)
  const limit = timeoutMs > 0 ? timeoutMs : TIME_LIMIT_MS
  const timer = setTimeout(() => flow.fail(new Error('授权超时，请重新发起')), limit)
  void flow.ended.then(() => clearTimeout(timer))
}

/** Whatever the browser still answers has no effect. */
export const abandonConnect = (reason: string) => pelloryPendingFlow?.fail(new Error(reason))

/** Answers once the user has decided. A newer attempt takes the place of this one. */
export async function connect(request?: PelloryConnectRequest): Promise<PelloryConnectResult> {
  if (pelloryPendingFlow) {
    hostLog.info('[Pellory] 取消上一次未完成的授权流程，重新发起')
    abandonConnect('用户重新发起了授权')
  }
  const flow = createFlow()
  pelloryPendingFlow = flow
  authorize(flow, request ?? {}).catch(flow.fail)
  try {
    const { companyFrom, scope, expiresAt } = await flow.result
    hostLog.info('[Pellory] OAuth 流程完成')
    return { success: true, connected: true, companyFrom, scope, expiresAt, enabled: true }
  } catch (error) {
    const { message } = error as Error
    hostLog.error('[Pellory] OAuth 流程失败:', message)
    return { success: false, error: message }
  } finally {
    if (pelloryPendingFlow === flow) pelloryPendingFlow = undefined
  }
}
