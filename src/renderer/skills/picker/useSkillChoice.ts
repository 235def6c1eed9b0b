/*
 * Takes a skill from the click to the selection. The plan decides the way: a ready skill is
 * selected at once, a silent upload starts by itself, and any other waits in the stage 'asking'
 * for confirm or cancel. The state in upload drives what is shown and is null when nothing is
 * pending.
 */
import { onScopeDispose, shallowRef } from 'vue'
import type { LocalSkillInfo } from '../../../shared/hostServices'
import type { SkillReference } from '../../handOver/types'
import { t } from '../../i18n'
import { showToast } from '../../ui/feedback'
import { bringToCloud } from '../cloud/bringToCloud'
import type { CloudUpload } from '../cloud/cloudUpload'
import type { SkillCloudUsePlan } from '../cloud/cloudUsePlan'

interface ChoiceOptions {
  planOf(info: LocalSkillInfo): SkillCloudUsePlan
  /** The cloud has it now. */
  onUploaded(slug: string): void
  select(skill: SkillReference): void
}

/** A skill is chosen once the task can use it, which may take an upload that its user agrees to. */
export function useSkillChoice({ planOf, onUploaded, select }: ChoiceOptions) {
  const upload = shallowRef<CloudUpload | null>(null)
  let isGone = false
  onScopeDispose(() => (isGone = true))

  async function run(stage: 'uploading' | 'silent', skipReminder = false): Promise<void> {
    // Needs a pending upload, which choose has set before.
    const { skill, provisionBySlug } = upload.value!
    upload.value = { skill, provisionBySlug, stage }
    const { success, error } = await bringToCloud(skill.slug, { provisionBySlug, skipReminder })
    const { name } = skill
    // The upload may outlive the picker, and then neither a toast nor a selection may follow.
    if (isGone) return
    if (!success) {
      const reason = error || t('skills.installed.unknownError')
      showToast(t('skills.picker.uploadFailed', { name, reason }), 'error')
      // Back to the question, so the user can try again or cancel.
      upload.value = { skill, provisionBySlug, stage: 'asking' }
      return
    }
    if (!provisionBySlug) showToast(t('skills.picker.uploaded', { name }), 'success')
    onUploaded(skill.slug)
    upload.value = null
    select(skill)
  }

  return {
    upload,
    choose(info: LocalSkillInfo): void {
      const skill = { slug: info.skill_name, name: info.name_cn || info.skill_name }
      const { action, provisionBySlug } = planOf(info)
      if (action === 'ready') return select(skill)
      upload.value = { skill, provisionBySlug, stage: 'asking' }
      // run changes the stage before its first await, so 'asking' is replaced before Vue draws it.
      if (action === 'silent-upload') void run('silent')
    },
    confirm: (skipReminder: boolean) => run('uploading', skipReminder),
    cancel: () => void (upload.value = null),
  }
}
