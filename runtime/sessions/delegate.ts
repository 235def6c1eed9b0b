/*
 * Lets one agent give work to another: a child session is created in the parent's folder with the
 * parent's model, prompted once, and its last answer returned as text. Failures are thrown.
 */
import { conversationOf, isUpdate } from '../../agent'
import type { Delegate } from '../../agent'
import type { LiveSession } from './liveSession'
import type { Sessions } from './sessions'

const lastWords = ({ records }: LiveSession): string =>
  conversationOf(records).findLast(({ role }) => role === 'assistant')?.content ?? ''

function failureIn({ records }: LiveSession): string {
  const failed = records.findLast((record) => isUpdate(record) && record.update.status === 'error')
  // The fallback serves a turn that ended in an error without a record of it.
  return String(failed && isUpdate(failed) ? failed.update.message : 'The agent failed.')
}

/** Has a sub-agent work in a session of its own, below the given one. */
export const createDelegate =
  (sessions: Pick<Sessions, 'create' | 'open' | 'prompt'>, parentSessionId: string): Delegate =>
  async (prompt, signal) => {
    const parent = sessions.open(parentSessionId)
    const { cwd } = parent.header
    const id = sessions.create({ cwd, parentSessionId, origin: 'subagent' })
    const child = sessions.open(id)
    // Has to come before the prompt, which looks up the model.
    child.selectModel(parent.selection())
    signal.addEventListener('abort', child.cancel, { once: true })
    const stopReason = await sessions.prompt(id, [{ type: 'text', text: prompt }])
    // A cancelled child returns normally, so without this its half-finished text would pass for an
    // answer.
    signal.throwIfAborted()
    if (stopReason === 'error') throw new Error(failureIn(child))
    return lastWords(child)
  }
