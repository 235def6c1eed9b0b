import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { LOCAL_EXPERT_BINDING_VERSION } from '../../../shared/constants'
import { EXPERT_BINDINGS } from '../../../shared/localRuntime'
import type { ExpertProfile, ExpertSessionBinding } from '../../../shared/localRuntime'
import { readPreparedExpert } from './packages/preparedExpert'
import { prepareExpertPackage } from './packages/prepareExpert'

/** The page has an expert prepared once; what was prepared may be gone or damaged since. */
async function findExpert(home: string, slug: string): Promise<ExpertProfile> {
  const known = readPreparedExpert(home, slug)
  if (known) return known
  await prepareExpertPackage(home, { slug })
  const expert = readPreparedExpert(home, slug)
  if (!expert) throw new Error(`专家「${slug}」能力未就绪，请重新选择该专家后重试`)
  return expert
}

/** Tells the runtime who speaks in a session from the next message on; an empty slug means nobody. */
export async function bindExpert(home: string, sessionId: string, slug: string): Promise<void> {
  const expert = slug ? await findExpert(home, slug) : null
  if (!/^[\w-]+$/.test(sessionId)) throw new Error(`会话标识不合法：${sessionId}`)
  const binding: ExpertSessionBinding = { version: LOCAL_EXPERT_BINDING_VERSION, sessionId, expert }
  const file = path.join(home, EXPERT_BINDINGS, `${sessionId}.json`)
  writeWhole(file, `${JSON.stringify(binding, null, 2)}\n`)
}
