import type { Outcome } from '../../../shared/hostServices/outcome'
import { uploadLocalSkillPackage } from './uploadLocalSkillPackage'
import { markSkipAllReminders } from './uploadReminders'

interface Consent {
  /** The backend has the package: nothing is uploaded, the skill only counts as wanted again. */
  provisionBySlug?: boolean
  /** The user wants no more questions of this kind. */
  skipReminder?: boolean
}

/** Lets cloud tasks use a skill of this machine. */
export async function bringToCloud(
  skill_slug: string,
  { provisionBySlug = false, skipReminder = false }: Consent = {},
): Promise<Outcome> {
  if (!provisionBySlug) {
    const upload = await uploadLocalSkillPackage(skill_slug)
    if (!upload.ok) return { success: false, error: upload.error }
  }
  if (skipReminder) markSkipAllReminders()
  // The skill is there even if its mark can't be kept.
  await window.api.skill.markCloudSynced({ skill_slug }).catch(() => {})
  return { success: true }
}
