import { openPreparationView } from './preparationView'
import type { PreparationButton, PreparationView } from './preparationView'
import { summarize } from './skillItem'
import type { ExpertSkillSyncResult, SkillItem } from './skillItem'

const STEP_MS = 600
/** Nobody knows how long it takes, so the bar slows down before its end. */
const ANIMATED_TO = 85

const CANCEL: PreparationButton = { action: 'cancel', label: '取消' }
const confirm = (label: string): PreparationButton => ({ action: 'confirm', label })

async function syncWithProgress(view: PreparationView, skills: SkillItem[]) {
  let progress = 25
  view.show(progress, `正在检查 ${skills.length} 个技能…`)
  const timer = setInterval(() => {
    if (progress < ANIMATED_TO) view.show((progress += 2 + Math.random() * 8))
  }, STEP_MS)
  try {
    return await window.ExpertSkillSync!.syncSkills(skills, { forceUpdate: true })
  } finally {
    clearInterval(timer)
  }
}

/** Answers what was installed, or nothing when there was nothing to do or it failed. */
async function prepare(view: PreparationView): Promise<ExpertSkillSyncResult | undefined> {
  try {
    view.show(10, '获取蒸馏技能清单…')
    const skills = await window.ExpertApi!.getExpertDistillSkills()
    if (skills.length === 0) {
      view.show(100, '后端未配置蒸馏技能，可直接继续')
      view.offer(CANCEL, confirm('继续蒸馏'))
      return undefined
    }
    const result = await syncWithProgress(view, skills)
    if (result.failed === 0) {
      view.show(100, '技能准备就绪')
      view.list(result.details)
      view.offer(confirm('继续蒸馏'))
    } else {
      view.show(100, '部分技能安装失败')
      view.offer(CANCEL, confirm('仍然继续'))
    }
    return result
  } catch (error) {
    view.show(100, `出现错误: ${(error as Error).message}`)
    view.offer({ action: 'cancel', label: '关闭' })
    return undefined
  }
}

/** Brings the skills that distilling an expert needs up to date in front of the user. */
export async function showSkillPrepareDialog() {
  const view = openPreparationView()
  let result = summarize([])
  void prepare(view).then((known) => (result = known ?? result))
  const confirmed = await view.isConfirmed
  return { confirmed, result }
}
