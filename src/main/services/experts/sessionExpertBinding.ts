import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { LOCAL_EXPERT_BINDING_VERSION } from '../../../shared/constants'
import { EXPERT_BINDINGS } from '../../../shared/localRuntime'
import type { ExpertSessionBinding } from '../../../shared/localRuntime'
import { readPreparedExpert } from './packages/preparedExpert'

/** Tells the runtime who speaks in a session from the next message on; an empty slug means nobody. */
export function bindExpert(home: string, sessionId: string, slug: string): void {
  const expert = slug ? readPreparedExpert(home, slug) : null
  if (expert === undefined) throw new Error(`专家「${slug}」能力未就绪，请重新选择该专家后重试`)
  if (!/^[\w-]+$/.test(sessionId)) throw new Error(`会话标识不合法：${sessionId}`)
  const binding: ExpertSessionBinding = { version: LOCAL_EXPERT_BINDING_VERSION, sessionId, expert }
  const file = path.join(home, EXPERT_BINDINGS, `${sessionId}.json`)
  writeWhole(file, `${JSON.stringify(binding, null, 2)}\n`)
}
