import type { InstallBySlugResult } from '../../../shared/hostServices'
import type { SkillReference } from '../../handOver/types'
import { t } from '../../i18n'
import type { SyncHint } from './describeSkillSyncResult'
import { describeInstallError } from './describeInstallError'

/** What became of a skill at one of the places where agents run. */
export interface SkillProvisionOutcome {
  ok: boolean
  /** It was there already, or nothing could be done. */
  skipped: boolean
  /** Why it failed. */
  message: string
  /** It was sent, and hasn't been seen there yet. */
  uncertain?: true
}

/** What this page has had installed. */
const installedHere = new Set<string>()

export const clearLocalInstalledCache = (): void => installedHere.clear()

async function install(skill_slug: string): Promise<InstallBySlugResult> {
  try {
    return await window.api.installSkillBySlug({ skill_slug })
  } catch (error) {
    console.warn('[skillProvision] 本机技能安装失败', error)
    return { success: false, error: (error as Error).message }
  }
}

/** Has a skill for tasks on this machine; `force` also asks for one that this page had installed. */
export async function provisionLocal(
  { slug }: SkillReference,
  { force = false } = {},
): Promise<SkillProvisionOutcome> {
  if (!force && installedHere.has(slug)) return { ok: true, skipped: true, message: '' }
  const { success, skipped = false, reason = 'install_failed', error } = await install(slug)
  if (success) {
    installedHere.add(slug)
    return { ok: true, skipped, message: '' }
  }
  const cause = reason === 'install_failed' ? describeInstallError(error) : ''
  return { ok: false, skipped: false, message: cause || t(`skills.reason.${reason}`) }
}

export function describeLocalInstallResult(
  name: string,
  { ok, skipped, message }: SkillProvisionOutcome,
): SyncHint {
  if (ok)
    return { type: 'success', message: skipped ? '' : t('skills.delivery.installed', { name }) }
  return { type: 'warning', message: t('skills.delivery.localFailed', { name, reason: message }) }
}
