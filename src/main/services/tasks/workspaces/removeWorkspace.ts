import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import type { WorkspaceRemoveResult } from '../../../../shared/hostServices'
import { providerRegistry } from '../../sandbox/orchestrator/providerRegistry'
import { sessionMethods } from '../../sandbox/sessionMethods'
import { isInsideRoot } from '../../system/insideRoot'

export const kept = (reason: string): WorkspaceRemoveResult => ({ removed: false, reason })

/** An agent that still works there would write into a folder that goes. */
async function endSession(sessionKey: string): Promise<void> {
  if (!providerRegistry.isLocalSession(sessionKey)) return
  await sessionMethods.removeSession(sessionKey)
  providerRegistry.unregister(sessionKey)
}

interface Removal {
  root: string
  target: string
  /** Sessions that work in the folder. */
  sessionKeys: string[]
  missing: string
}

/** Removes one folder below the root, and of the skills only the links. Never rejects. */
export async function removeWorkspace(removal: Removal): Promise<WorkspaceRemoveResult> {
  const { root, target, sessionKeys, missing } = removal
  if (path.resolve(root) === path.resolve(target)) return kept('拒绝删除工作区根目录')
  if (!existsSync(target)) return kept(missing)
  if (!isInsideRoot(root, target)) return kept(`目标不在工作区内：${target}`)
  try {
    await Promise.all(sessionKeys.map(endSession))
    await rm(target, { recursive: true, force: true, maxRetries: 3 })
    return { removed: true }
  } catch (error) {
    return kept((error as Error).message)
  }
}
