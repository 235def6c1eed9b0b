import type { Turn } from '../../types'
import { showContent } from './readTool'
import { versionOf } from './versionOf'

/** What is read tells why another name may be better, so a file that can't be read leaves only that. */
async function advise(file: string, name: string, turn: Turn): Promise<string> {
  try {
    await showContent(file, name, turn)
    return 'Read it before you replace it, or take another name.'
  } catch {
    turn.signal.throwIfAborted()
    return 'It cannot be read, so take another name.'
  }
}

/** Fails for a file that holds what the agent has never seen: others work in the same folder. */
export async function checkReplaceable(file: string, name: string, turn: Turn): Promise<void> {
  const version = await versionOf(file)
  const seen = turn.seen.get(name)
  if (!version || version === seen || version.startsWith('0@')) return
  const reason = seen
    ? 'has changed since you last read or wrote it'
    : 'is there already, and you have neither read nor written it'
  throw new Error(`${name} ${reason}. ${await advise(file, name, turn)}`)
}
