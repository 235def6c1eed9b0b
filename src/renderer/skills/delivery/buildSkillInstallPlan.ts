/*
 * Merges the outcomes of installing a skill on this machine and in the sandbox into one notice.
 * The local outcome decides first, and the sandbox then refines the wording.
 */
import { t } from '../../i18n'
import type { SyncHint } from './describeSkillSyncResult'
import { describeLocalInstallResult } from './provisionLocal'
import type { SkillProvisionOutcome } from './provisionLocal'

function describeSandboxFailure(name: string, { uncertain, message }: SkillProvisionOutcome) {
  return uncertain
    ? t('skills.adding.unconfirmed', { name })
    : t('skills.adding.sandboxFailed', { name, reason: message })
}

/** One notice for both places; `sandbox` is missing when the user has none. */
export function buildSkillInstallPlan(
  name: string,
  local: SkillProvisionOutcome,
  sandbox?: SkillProvisionOutcome,
): SyncHint {
  // A skipped sandbox outcome is no arrival, so with a failed local install the notice tells of
  // the local failure alone.
  const hasArrived = sandbox?.ok === true && !sandbox.skipped
  if (!local.ok)
    return hasArrived
      ? { type: 'warning', message: t('skills.adding.sandboxOnly', { name }) }
      : describeLocalInstallResult(name, local)
  if (hasArrived) return { type: 'success', message: t('skills.adding.both', { name }) }
  // Comes before the sandbox failure is looked at, so a skill already on this machine stays silent
  // even then.
  if (local.skipped) return { type: 'success', message: '' }
  const isMissing = sandbox && !sandbox.ok
  return {
    type: 'success',
    message: isMissing
      ? describeSandboxFailure(name, sandbox)
      : t('skills.adding.localOnly', { name }),
  }
}
