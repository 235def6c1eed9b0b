/*
 * Takes a task's sandbox back to a checkpoint, saves the place that the backend returns and opens
 * a session there. One rollback per key is admitted at a time, and its caller waits at most 25 s.
 * The work may run on after that, so each rollback has a number and checks after its waits that it
 * is still the newest before it touches shared state. One map holds the outcomes that callers
 * still wait for, the other decides who may write.
 */
import type { RecreateOutcome, RecreateRequest } from '../../../../shared/hostServices'
import { normalizeTaskType } from '../../../../shared/taskType'
import { hostLog } from '../../log/hostLog'
import { recreateCloudAgentConversation } from '../backend/conversationApi'
import { saveChatSessionCoord } from '../coords/coordStore'
import { buildOrchestratorDeps } from '../orchestrator/orchestratorDeps'
import { initSession } from '../orchestrator/initSession'
import { providerRegistry } from '../orchestrator/providerRegistry'
import { DEFAULT_SESSION_KEY } from '../sessionKey'
import { takeSession } from '../sessionRegistry'
import {
  isTimeoutError,
  isUnsupportedError,
  RECONNECT_FAILED,
  recreateError,
} from './recreateErrors'
import { toRecreateOutcome } from './recreateOutcome'

const RECREATE_TIMEOUT_MS = 25_000

/**
 * An entry lasts until the caller's outcome settles, by timeout too, and not until the work ends.
 * That is why a newer rollback can start beside an older one.
 */
const inFlight = new Map<string, { checkpointId: string; outcome: Promise<RecreateOutcome> }>()

/** The number of each key's newest rollback: an older one that ends late must not undo it. */
const newest = new Map<string, number>()

async function askBackend({ sandboxId, checkpointId }: RecreateRequest): Promise<RecreateOutcome> {
  try {
    // Spreading an empty checkpoint id adds nothing, so the field is then absent from the request.
    const request = { sandbox_id: sandboxId, ...(checkpointId && { checkpoint_id: checkpointId }) }
    return toRecreateOutcome(await recreateCloudAgentConversation(request))
  } catch (error) {
    // Both known cases keep the original error as their cause; anything else goes on unchanged.
    if (isUnsupportedError(error)) throw recreateError('unsupported', undefined, error)
    if (isTimeoutError(error)) throw recreateError('inDoubt', undefined, error)
    throw error
  }
}

async function rollBack(
  request: RecreateRequest,
  key: string,
  isNewest: () => boolean,
): Promise<RecreateOutcome> {
  const outcome = await askBackend(request)
  const { links } = outcome
  // Checked before the old session is closed and before anything is saved, so an incomplete reply
  // leaves both as they were.
  if (!links.token || !links.link || !links.sessionId) throw recreateError('failed')
  const assertNewest = () => {
    if (!isNewest()) throw recreateError('busy')
  }
  const place = {
    sandbox_id: links.sandboxId || request.sandboxId,
    session_id: links.sessionId,
    runtime_id: links.runtimeId,
  }
  // The backend's answer may have come after a newer rollback began, and disconnecting now would
  // close that one's session.
  assertNewest()
  // A failed disconnect is logged and doesn't stop the rollback, since the sandbox has already
  // gone back.
  await takeSession(key)
    ?.disconnect()
    .catch((error: unknown) => hostLog.warn('[sandboxService] disconnect failed:', error))
  // Disconnecting was another wait. Nothing is awaited between this check and the save, so no
  // newer rollback can slip in between.
  assertNewest()
  // Saved before connecting, so that a failed reconnect still leaves the restored place on record.
  saveChatSessionCoord(key, place, 'cloud')
  try {
    const { init } = request
    // The page keeps the conversation; only the files went back.
    const params = { ...init, sessionKey: key, forceNew: true, skipHistoryReplay: true }
    const deps = buildOrchestratorDeps(init.scene, key, init.taskType)
    // The original functions are taken out before they are replaced; calling them through deps
    // inside the wrappers would recurse.
    const { connect, setSession } = deps
    // The backend can take long to answer, and a newer rollback has the session by then.
    deps.connect = async (info) => {
      assertNewest()
      await connect(info)
    }
    // An outdated binding is dropped quietly, so that it can't overwrite the newer one.
    deps.setSession = async (binding) => {
      if (isNewest()) await setSession(binding)
    }
    const session = await initSession(params, deps)
    // Opening the session was a long wait too, so the check is repeated before the session is
    // registered and saved.
    assertNewest()
    providerRegistry.register({ sessionKey: key, sandboxId: session.sandboxId, taskType: 'cloud' })
    // Ids that the new session leaves empty are filled from the restored place.
    const connected = {
      sandbox_id: session.sandboxId || place.sandbox_id,
      session_id: session.sessionId || place.session_id,
      runtime_id: session.runtimeId || place.runtime_id,
    }
    saveChatSessionCoord(key, connected, 'cloud')
  } catch (error) {
    // A rollback that was overtaken keeps its busy code. Without this line it would be reported as
    // a failed reconnect.
    if ((error as { code?: unknown }).code === 'recreate_in_progress') throw error
    throw recreateError('failed', RECONNECT_FAILED, error)
  }
  // The links in the outcome come from the backend's reply, not from the session opened
  // afterwards.
  return outcome
}

/** The rollback itself goes on when the caller has waited long enough. */
function withRecreateTimeout<T>(work: Promise<T>, key: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      const limit = `回滚等待超时（${RECREATE_TIMEOUT_MS}ms），sessionKey=${key}`
      hostLog.warn(`[sandboxRecreate] ${limit}`)
      reject(recreateError('inDoubt'))
    }, RECREATE_TIMEOUT_MS)
    // After a timeout the promise is already settled, so a late result changes nothing, and a late
    // failure is still handled here. If the work ends first, the timer is cleared and no warning
    // is logged.
    work.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

/** Takes the sandbox of a task back to a checkpoint and connects the task again. */
export async function recreateSession(request: RecreateRequest): Promise<RecreateOutcome> {
  const key = request.init?.sessionKey || DEFAULT_SESSION_KEY
  if (!request.sandboxId) throw new Error('缺少 sandbox_id，无法恢复沙箱')
  if (normalizeTaskType(request.init?.taskType) === 'local')
    throw new Error('本地任务不支持恢复历史版本')
  const checkpointId = request.checkpointId ?? ''
  const running = inFlight.get(key)
  // While 'a' is running, a request for 'b' is refused as busy, and a second request for 'a'
  // shares the running outcome. A missing checkpoint id counts as ''.
  if (running && running.checkpointId !== checkpointId) throw recreateError('busy')
  if (running) return running.outcome

  // If the first rollback has number 1, starting a second stores 2, and from then on the first
  // one's check fails. The count stays in the map after a rollback ends.
  const number = (newest.get(key) ?? 0) + 1
  newest.set(key, number)
  const work = rollBack(request, key, () => newest.get(key) === number)
  // Removes the entry if it is still this rollback's own. The callback runs after outcome has been
  // assigned.
  const outcome = withRecreateTimeout(work, key).finally(() => {
    if (inFlight.get(key)?.outcome === outcome) inFlight.delete(key)
  })
  // There is no await between the lookup above and this line, so two calls can't both find the key
  // free.
  inFlight.set(key, { checkpointId, outcome })
  return outcome
}
