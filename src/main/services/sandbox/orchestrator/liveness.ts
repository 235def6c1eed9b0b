import { hostLog } from '../../log/hostLog'
import type { OrchestratorDeps } from './types'

const AGENT_LIMIT_MS = 6_000
const LISTING_LIMIT_MS = 5_000

/** The loser goes on; its late outcome is ignored. */
function withTimeout<T>(promise: Promise<T>, ms: number, label: string): Promise<T> {
  const limit = new Promise<never>((_, reject) => {
    setTimeout(() => reject(new Error(`[${label}] timeout after ${ms}ms`)), ms).unref()
  })
  return Promise.race([promise, limit])
}

async function checkAcpRuntimeAlive(
  sandboxId: string,
  sessionId: string,
  deps: OrchestratorDeps,
): Promise<boolean> {
  if (!sandboxId) return true
  const tag = `[sessionOrchestrator] ping sandbox=${sandboxId} session=${sessionId}`
  const started = Date.now()
  const took = () => `${Date.now() - started}ms`
  try {
    const ping = deps.runOneShotPrompt('ping', {
      scene: 'chat',
      systemPrompt: '仅回复 pong，不换行不加任何标点。',
      mode: 'reuse-sandbox',
      sandboxId,
      forceNewSession: true,
      includeThinking: false,
      logPrefix: '[session-orchestrator][acp-health-check]',
    })
    const { stopReason } = await withTimeout(ping, AGENT_LIMIT_MS, 'acp-health-check')
    hostLog.info(`${tag} alive stopReason=${stopReason} ${took()}`)
    return true
  } catch (error) {
    hostLog.warn(`${tag} dead ${took()}:`, (error as Error).message)
    return false
  }
}

/** True when both the sandbox's files and its agent answer. */
export async function checkSandboxAlive(
  dataLink: string,
  token: string,
  sandboxId: string,
  sessionId: string,
  deps: OrchestratorDeps,
): Promise<boolean> {
  const agent = checkAcpRuntimeAlive(sandboxId, sessionId, deps)
  try {
    const listing = deps.listSandboxDir(dataLink, '/', token, 1)
    await withTimeout(listing, LISTING_LIMIT_MS, 'sandbox-listing')
  } catch {
    return false
  }
  return agent
}
