/*
 * Moves entries stored without an account, or under an anonymous scope, to the first signed-in
 * account that asks. The run stops early if this scope has its done mark or if the shared claim
 * exists; otherwise it takes a snapshot of the keys and passes the sources through claimMove. The
 * marks are written after the moves, even if a part failed or nothing was found.
 */
import { log } from '../text/hostLog'
import { pageStore } from './pageStore'
import { ANONYMOUS_SCOPE, SCOPE_PREFIX, scopedKey } from './scope'

export const CLAIMED_KEY = 'qf_legacy_claimed'

const DONE = '__recovered_v4'
/**
 * These are only cleaned up and never checked, so a scope that carries just an earlier mark is
 * still processed.
 */
const EARLIER_MARKS = ['__recovered_v1', '__recovered_v2', '__recovered_v3']
const SINGLE_KEYS = ['conversations', 'tasks', 'expert_conversations', 'expert_distill_tasks']
const TASK_CHAT = 'chat_task_'
const ANONYMOUS_PREFIX = SCOPE_PREFIX + ANONYMOUS_SCOPE

/**
 * Missing text, '[]' and '{}' are empty; the text 'null' and plain values such as 0 count as
 * content.
 */
function isEmpty(text: string | null): boolean {
  if (!text) return true
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'object' && value !== null && Object.keys(value).length === 0
  } catch {
    // Unreadable text may still be somebody's data, so it is neither deleted nor overwritten.
    return false
  }
}

/** Moves an entry unless the target holds something; a source with content is never thrown away. */
function claimMove(source: string, target: string): boolean {
  const text = localStorage.getItem(source)
  if (isEmpty(text)) {
    localStorage.removeItem(source)
    return false
  }
  if (!isEmpty(localStorage.getItem(target))) return false
  try {
    // The target is written before the source is removed, so full storage leaves the source as it
    // was.
    localStorage.setItem(target, text!)
  } catch {
    return false
  }
  localStorage.removeItem(source)
  return true
}

/** The task id of a conversation that was kept for one task, else nothing. */
function taskIdOf(key: string): string | undefined {
  if (key.startsWith(`qf_${TASK_CHAT}`)) return key.slice(`qf_${TASK_CHAT}`.length)
  if (!key.startsWith(ANONYMOUS_PREFIX)) return undefined
  // 'qf_u:anon_a:chat_task_2' splits into 'qf_u', 'anon_a' and 'chat_task_2', which gives the id
  // '2'.
  const logicalKey = key.split(':')[2] ?? ''
  return logicalKey.startsWith(TASK_CHAT) ? logicalKey.slice(TASK_CHAT.length) : undefined
}

function markDone(scope: string): void {
  pageStore.write(scopedKey(scope, DONE), String(Date.now()))
  pageStore.remove(...EARLIER_MARKS.map((mark) => scopedKey(scope, mark)))
}

/** Runs a part of the recovery; its failure leaves the other parts alone. */
function attempt(name: string, run: () => number, done: (moved: number) => string): boolean {
  try {
    const moved = run()
    if (moved > 0) log(`[UserStorage] 搬运 ${done(moved)}`)
    return moved > 0
  } catch (error) {
    log(`[UserStorage] 搬运 ${name} 失败: ${(error as Error).message}`)
    return false
  }
}

/** Data from before accounts were kept apart go to the first account that asks, and to no other. */
export function recoverLegacyData(scope: string): boolean {
  // Leaves without any mark, so that a later sign-in can still claim the data.
  if (scope.startsWith(ANONYMOUS_SCOPE)) return false
  if (pageStore.read(scopedKey(scope, DONE)) !== null) return false
  if (pageStore.read(CLAIMED_KEY) !== null) {
    markDone(scope)
    log(`[UserStorage] 非首个归属者，跳过存量搬运（scope=${scope}）`)
    return false
  }

  // Taken once up front, because claimMove removes entries while the names are being walked.
  const keys = Object.keys(localStorage)
  const moves = SINGLE_KEYS.map((name) => {
    const target = scopedKey(scope, name)
    const leftovers = keys.filter(
      (key) => key.startsWith(ANONYMOUS_PREFIX) && key.endsWith(`:${name}`),
    )
    // The unscoped entry is tried first. Once a source has filled the target, later ones with
    // content are refused and stay where they are.
    const moveAll = () =>
      [`qf_${name}`, ...leftovers].filter((source) => claimMove(source, target)).length
    return attempt(name, moveAll, (moved) => `${name}: ${moved} 个源位置 → ${target}`)
  })
  const moveChats = () =>
    keys.filter((key) => {
      const taskId = taskIdOf(key)
      return taskId && claimMove(key, scopedKey(scope, TASK_CHAT + taskId))
    }).length
  moves.push(attempt('chat_task_*', moveChats, (moved) => `chat_task_*: ${moved} 条任务对话`))

  markDone(scope)
  // Written even when nothing moved, so entries that turn up later don't go to a second account.
  pageStore.write(CLAIMED_KEY, JSON.stringify({ scope, ts: Date.now() }))
  const hasMoved = moves.includes(true)
  log(
    hasMoved
      ? `[UserStorage] 存量数据已归属到 scope=${scope}`
      : `[UserStorage] 无存量数据可搬运（scope=${scope}）`,
  )
  return hasMoved
}
