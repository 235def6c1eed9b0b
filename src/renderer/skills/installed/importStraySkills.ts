import { t } from '../../i18n'
import { shownTask } from '../../tasks/shownTask'
import { showToast } from '../../ui/feedback'

/** Takes in the skills that agents wrote into tasks on this machine, or into one; true when there were any. */
export async function importStraySkills(taskId?: string): Promise<boolean> {
  try {
    const { imported } = await window.api.skill.importStraySkills({ task_id: taskId })
    const names = imported.join(t('skills.installed.listComma'))
    const count = imported.length
    const text = taskId ? 'chat.page.skillImported' : 'skills.installed.strayImported'
    const isOnScreen = !taskId || taskId === shownTask.value
    if (count > 0 && isOnScreen) showToast(t(text, { count, names }), 'success')
    return count > 0
  } catch (error) {
    console.warn('[skills] 自动收录任务工作区技能失败', error)
    return false
  }
}
