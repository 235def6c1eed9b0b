import { t } from '../../i18n'
import { showToast } from '../../ui'

/** Takes in the skills that agents wrote into tasks; true when there were any. */
export async function importStraySkills(): Promise<boolean> {
  try {
    const { imported } = await window.api.skill.importStraySkills({})
    const names = imported.join(t('skills.installed.listComma'))
    const count = imported.length
    if (count > 0) showToast(t('skills.installed.strayImported', { count, names }), 'success')
    return count > 0
  } catch (error) {
    console.warn('[InstalledSkills] 自动收录任务工作区技能失败', error)
    return false
  }
}
