/*
 * Tells the user and the statistics that an import has succeeded and empties the install cache.
 */
import { reportBusiness } from '../../reporting/bizTracker'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import { clearSkillInstallCache } from '../delivery/skillInstallCache'
import type { ImportedSkill } from '../import/useSkillImport'

const FAILURE_SHOWN_MS = 6000

export function announceImport({ slug, name, cloudUploaded }: ImportedSkill): void {
  reportBusiness({ name: 'skill_import_result', status: 'success', skill_slug: slug })
  clearSkillInstallCache()
  showToast(t('skills.add.importSuccess', { slug }), 'success')
  // Shown in addition to the success, since the skill was imported even if its upload to the cloud
  // failed.
  if (!cloudUploaded)
    showToast(t('skills.import.cloudUploadFailed', { name }), 'warning', FAILURE_SHOWN_MS)
}
