import type { SandboxRestoreActions } from './restoreSandboxVersion'

/** Leaves a task without a sandbox, whatever the host says; its next use gets a new one. */
export async function createNewSandbox(
  sessionKey: string,
  actions: Omit<SandboxRestoreActions, 'recreateSession'>,
): Promise<void> {
  await actions.resetSandboxForSession(sessionKey).catch((error: unknown) => {
    console.warn('[sandboxRestore] resetSandboxForSession failed:', error)
  })
  actions.resetLocalSession()
  actions.clearSkillState()
  actions.resetStore?.()
}
