import { t } from '../../i18n'
import { showToast } from '../../ui'

/** In the system's file manager; without one the user learns where the folder lies. */
export async function openSkillFolder(slug: string): Promise<void> {
  const { success, error } = await window.api.skill.openFolder(slug)
  if (success) return
  const path = await window.api.skill.getLocalDir(slug)
  showToast(path ? t('skills.installed.openFolderFailed', { path }) : error!, 'warning')
}
