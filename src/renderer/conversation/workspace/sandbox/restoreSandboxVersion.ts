import type { RecreateOutcome, RecreateRequest } from '../../../../shared/hostServices'

const UNSUPPORTED_CODE = 'restore_unsupported'

export interface SandboxRestoreResult {
  kind: 'restored' | 'recreated' | 'unsupported'
  skillsLost: boolean
  /** When the rollback ran; empty when unknown. */
  restoredAt: string
  /** When the chosen checkpoint was made: the time to show. */
  checkpointCreatedAt: string
}

export interface SandboxRestoreActions {
  recreateSession(request: RecreateRequest): Promise<RecreateOutcome>
  /** The host forgets which sandbox the task has. */
  resetSandboxForSession(sessionKey: string): Promise<unknown>
  /** The workspace forgets its connection. */
  resetLocalSession(): void
  /** The page forgets which skills the sandbox holds. */
  clearSkillState(): void
  resetStore?(): void
}

const isUnsupportedRestoreError = (error: unknown): boolean =>
  (error as { code?: unknown } | null | undefined)?.code === UNSUPPORTED_CODE

/** Rolls a task's sandbox back to a checkpoint; any failure leaves everything as it was. */
export async function restoreSandboxVersion(
  request: RecreateRequest,
  actions: Pick<SandboxRestoreActions, 'recreateSession' | 'resetLocalSession' | 'clearSkillState'>,
): Promise<SandboxRestoreResult> {
  let outcome: RecreateOutcome
  try {
    outcome = await actions.recreateSession(request)
  } catch (error) {
    if (!isUnsupportedRestoreError(error)) throw error
    return { kind: 'unsupported', skillsLost: false, restoredAt: '', checkpointCreatedAt: '' }
  }
  actions.resetLocalSession()
  const isRecreated = outcome.action === 'RECREATED'
  if (isRecreated) actions.clearSkillState()
  return {
    kind: isRecreated ? 'recreated' : 'restored',
    skillsLost: outcome.skillsLost === true,
    restoredAt: outcome.restoredAt ?? '',
    checkpointCreatedAt: outcome.checkpointCreatedAt ?? '',
  }
}

/** Skills that were brought into a sandbox are gone with it. */
export function applySkillStateForRecreateResult(
  { kind, skillsLost }: Pick<SandboxRestoreResult, 'kind' | 'skillsLost'>,
  clearSkillState: () => void,
): { cleared: boolean } {
  const cleared = kind === 'recreated' || skillsLost
  if (cleared) clearSkillState()
  return { cleared }
}
