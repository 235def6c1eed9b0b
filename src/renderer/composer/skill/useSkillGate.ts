/*
 * Watches the chosen skill and the task type, and asks for a plan whenever a cloud task has a
 * skill. A plan other than "ready" opens an upload, which either waits for confirm or cancel or,
 * for a silent one, starts at once. While upload is set, refuse holds messages back. A finished
 * upload clears it and checks again; a failed or cancelled one takes the skill out of the
 * composer.
 */
import { ref, shallowRef, watch } from 'vue'
import type { TaskType } from '../../../shared/taskType'
import { t } from '../../i18n'
import { bringToCloud } from '../../skills/cloud/bringToCloud'
import type { CloudUpload } from '../../skills/cloud/cloudUpload'
import { loadSkillCloudUsePlan } from '../../skills/cloud/cloudUsePlan'
import { showToast } from '../../ui/feedback'
import type { SkillReference } from '../../handOver/types'

interface GateOptions {
  chosen(): SkillReference | null
  taskType(): TaskType
  /** Takes the skill out of the composer. */
  drop(): void
}

/** Holds messages back while a cloud task's skill is only on this machine. */
export function useSkillGate({ chosen, taskType, drop }: GateOptions) {
  const upload = shallowRef<CloudUpload | null>(null)
  const isLocalOnly = ref(false)
  /** Nobody knows yet whether the skill can be used. */
  const isChecking = ref(false)
  // Number of the newest check. A slower, older one compares its own number after the wait and
  // leaves the state alone.
  let latest = 0

  async function check(mayUpload: boolean): Promise<void> {
    const own = ++latest
    const skill = chosen()
    isChecking.value = skill !== null && taskType() === 'cloud'
    // Without a skill, or for a local task, nothing has to be uploaded. The number was already
    // raised, so a check still waiting is void as well.
    if (!skill || !isChecking.value) return void (isLocalOnly.value = false)
    const { action, showLocalBadge, provisionBySlug } = await loadSkillCloudUsePlan(skill.slug)
    if (own !== latest) return
    isChecking.value = false
    isLocalOnly.value = showLocalBadge
    // An upload under way is not replaced; run checks again when it ends.
    if (!mayUpload || action === 'ready' || upload.value) return
    upload.value = { skill, provisionBySlug, stage: 'asking' }
    if (action === 'silent-upload') await run('silent')
  }

  function dropIfChosen({ slug }: SkillReference): void {
    // The user may have picked another skill during the upload, and that one must stay.
    if (chosen()?.slug === slug) drop()
  }

  // Needs upload to be set, by check or by an earlier stage.
  async function run(stage: 'uploading' | 'silent', skipReminder = false): Promise<void> {
    const { skill, provisionBySlug } = upload.value!
    upload.value = { skill, provisionBySlug, stage }
    const { success, error } = await bringToCloud(skill.slug, { provisionBySlug, skipReminder })
    if (!success) {
      dropIfChosen(skill)
      const reason = error || t('skills.picker.cloudSwitchUnknownError')
      showToast(t('skills.picker.cloudSwitchUploadFailed', { name: skill.name, reason }), 'error')
    }
    // Cleared before the check, which would otherwise stop at the upload still standing. For the
    // same skill the check only renews the badge, so one upload can't start the next.
    upload.value = null
    // Another skill may have been chosen meanwhile.
    await check(chosen()?.slug !== skill.slug)
  }

  // Compares the slug, so a new object for the same skill starts no check.
  watch([() => chosen()?.slug, taskType], () => void check(true), { immediate: true })

  return {
    upload,
    isLocalOnly,
    isChecking,
    confirm: (skipReminder: boolean) => run('uploading', skipReminder),
    cancel(): void {
      const { skill } = upload.value!
      upload.value = null
      dropIfChosen(skill)
      showToast(t('skills.picker.cloudSwitchCanceled', { name: skill.name }))
    },
    /** True when the message has to wait; the user is told why. */
    refuse(): boolean {
      if (!upload.value) return false
      const { name } = upload.value.skill
      showToast(t('skills.picker.cloudSwitchPending', { name }), 'warning')
      return true
    },
  }
}
