/*
 * Fetches the checkpoints of a sandbox and turns the raw items into a list of usable versions,
 * newest first. A backend without the checkpoint service gives an empty list marked unsupported,
 * which lets the caller tell it from a sandbox with no checkpoints. Other errors are passed on.
 */
import type { CheckpointList, CheckpointVersion } from '../../../../shared/hostServices'
import { listCloudAgentCheckpoints } from '../backend/conversationApi'
import { isUnsupportedError } from './recreateErrors'

/** The backend makes these for itself before it restores. */
const RESTORE_BACKUP_TYPE = 'BACKUP'

type Item = Record<string, unknown>

/**
 * Takes the first name whose value isn't null or undefined, so an empty string under the first
 * name hides the second. Numbers become text, the form that timeOf expects.
 */
const textIn = (item: Item, ...names: string[]) =>
  String(names.map((name) => item[name]).find((value) => value != null) ?? '')

/** Seconds, milliseconds or a date text; NaN when it is none of them. */
function timeOf(createdAt: string): number {
  // Ten digits are seconds: '1700000000' becomes 1700000000000, comparable with the 13-digit form.
  if (/^\d{10}$/.test(createdAt)) return Number(createdAt) * 1000
  return /^\d{13}$/.test(createdAt) ? Number(createdAt) : Date.parse(createdAt)
}

function byAge(a: CheckpointVersion, b: CheckpointVersion): number {
  const [timeA, timeB] = [timeOf(a.createdAt), timeOf(b.createdAt)]
  // Undated versions go last: if just a is undated, 1 - 0 puts it after b. Two undated ones
  // compare as 0 and keep the backend's order, as the sort is stable. Subtracting NaN would give
  // no consistent order.
  if (Number.isNaN(timeA) || Number.isNaN(timeB))
    return Number(Number.isNaN(timeA)) - Number(Number.isNaN(timeB))
  return timeB - timeA
}

export function toVersions(items: unknown): CheckpointVersion[] {
  const taken = new Map<string, CheckpointVersion>()
  for (const item of Array.isArray(items) ? (items as Item[]) : []) {
    if (typeof item !== 'object' || !item) continue
    const checkpointId = textIn(item, 'checkpoint_id', 'checkpointId')
    const status = textIn(item, 'status').toUpperCase()
    const type = textIn(item, 'type')
    // An id is recorded once its item has passed every check, so a rejected item leaves the id
    // free for a later one.
    if (!checkpointId || taken.has(checkpointId)) continue
    // An item without a status counts as available.
    if ((status && status !== 'AVAILABLE') || type.toUpperCase() === RESTORE_BACKUP_TYPE) continue
    const createdAt = textIn(item, 'created_at', 'createdAt')
    const description = textIn(item, 'description')
    taken.set(checkpointId, { checkpointId, createdAt, description, type })
  }
  return [...taken.values()].sort(byAge)
}

export async function listCheckpoints(request: { sandboxId?: string }): Promise<CheckpointList> {
  // Without a sandbox there is nothing to ask for, which isn't the same as unsupported.
  if (!request?.sandboxId) return { versions: [], unsupported: false }
  try {
    const reply = await listCloudAgentCheckpoints(request.sandboxId)
    return { versions: toVersions(reply?.items), unsupported: false }
  } catch (error) {
    if (isUnsupportedError(error)) return { versions: [], unsupported: true }
    throw error
  }
}
