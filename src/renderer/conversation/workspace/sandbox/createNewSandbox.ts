import type { SandboxRestoreActions } from './restoreSandboxVersion'

/** Leaves a task without a sandbox; its next use gets a new one. A host that refuses leaves all as it was. */
export async function createNewSandbox(
  sessionKey: string,
  actions: Omit<SandboxRestoreActions, 'recreateSession'>,
): Promise<void> {
  await actions.resetSandboxForSession(sessionKey)
  actions.resetLocalSession()
  actions.clearSkillState()
  actions.resetStore?.()
}
