/*
 * Gets one skill into the user's sandbox and reports the outcome as a value, even when something
 * throws on the way. The cheapest proof comes first: the remembered slugs, then a look into the
 * sandbox, and only then a sync, after which the folder is waited for. The looks need the key of a
 * reader session, which is held open around the whole install.
 */
import { wait } from '../../../shared/wait'
import type { SkillReference } from '../../handOver/types'
import { t } from '../../i18n'
import { lookUntil } from '../cloud/lookUntil'
import { SKILL_INSTALL_SESSION_KEY, withReaderSession } from '../cloud/readerSession'
import { isSkillDirInSandbox } from '../cloud/sandboxSkills'
import { describeSkillSyncResult } from '../delivery/describeSkillSyncResult'
import type { SkillProvisionOutcome } from '../delivery/provisionLocal'
import { getInstalledSlugs, rememberInstalledSlugs } from '../delivery/skillInstallCache'
import { syncSkillsToRuntime } from '../delivery/syncSkillsToRuntime'

const LANDING = { everyMs: 1000, forMs: 30_000 }
/** The folder is there before all of its files are. */
const SKILL_SETTLE_AFTER_DETECT_MS = 1000

const THERE: SkillProvisionOutcome = { ok: true, skipped: true, message: '' }
const ARRIVED: SkillProvisionOutcome = { ok: true, skipped: false, message: '' }
const failed = (message: string): SkillProvisionOutcome => ({ ok: false, skipped: false, message })

export async function waitForSkillLanded(slug: string, sessionKey: string): Promise<boolean> {
  const hasLanded = await lookUntil(() => isSkillDirInSandbox(slug, sessionKey), LANDING)
  // A folder that was never seen needs no settling, so a failure returns at once.
  if (hasLanded) await wait(SKILL_SETTLE_AFTER_DETECT_MS)
  return hasLanded
}

async function installInto(
  sandboxId: string,
  { slug, name }: SkillReference,
  readerKey: string,
): Promise<SkillProvisionOutcome> {
  // An empty key means that nobody can look, so the sync is made without this check.
  if (readerKey && (await isSkillDirInSandbox(slug, readerKey))) {
    rememberInstalledSlugs(sandboxId, [slug])
    return THERE
  }
  const result = await syncSkillsToRuntime({ sandboxId, slugs: [slug] })
  const { type, message } = describeSkillSyncResult(name, result, slug)
  if (type === 'warning') return failed(message)
  // Without a key the word of the sync has to do for an arrival.
  if (!readerKey || (await waitForSkillLanded(slug, readerKey))) return ARRIVED
  // The sync gave no warning, yet the folder wasn't seen in time. It may still come, hence
  // uncertain and no message.
  return { ...failed(''), uncertain: true }
}

/** Brings a skill into the user's sandbox, so that the next cloud task has it; undefined without one. */
export async function runSandboxInstall(
  skill: SkillReference,
): Promise<SkillProvisionOutcome | undefined> {
  // A failed question counts as having no sandbox.
  const sandboxId = await window.api.sandbox.getUserSandboxId().catch(() => '')
  if (!sandboxId) return undefined
  if (getInstalledSlugs(sandboxId).includes(skill.slug)) return THERE
  try {
    return await withReaderSession(SKILL_INSTALL_SESSION_KEY, (readerKey) =>
      installInto(sandboxId, skill, readerKey),
    )
  } catch (error) {
    console.warn('[skillsPage] 沙箱预安装失败', error)
    return failed(t('skills.adding.preinstallFailed', { name: skill.name }))
  }
}
