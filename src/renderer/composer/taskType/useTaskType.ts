/*
 * Joins the state of the local runtime and of its models into one menu entry, with texts in the
 * user's language. describeLocalOption picks the case and its keys; the computed value translates
 * them and lets the host's own reason take precedence. The actions record answers each way out
 * that an option can name. A watcher moves the choice to the cloud once local tasks are known to
 * be impossible.
 */
import { computed, onMounted, ref, watchEffect } from 'vue'
import { useRouter } from 'vue-router'
import { normalizeTaskType } from '../../../shared/taskType'
import type { TaskType } from '../../../shared/taskType'
import { i18n, t } from '../../i18n'
import { useToolbarStore } from '../../models/useToolbarStore'
import { useZuvRuntimeCapability } from '../../tasks/useZuvRuntimeCapability'
import { describeLocalOption } from './localOption'
import type { LocalAction } from './localOption'

/** What the menu of task types offers, and what its entries do. */
export function useTaskType(current: () => TaskType, choose: (taskType: TaskType) => void) {
  const runtime = useZuvRuntimeCapability()
  const { localModelsStatus, loadModels } = useToolbarStore()
  const router = useRouter()
  const isRetrying = ref(false)

  const local = computed(() => {
    // Only the status "unavailable" counts as having no model; with any other the entry is offered
    // as usual.
    const option = describeLocalOption({
      available: runtime.localAvailable.value,
      recoverable: runtime.localRecoverable.value,
      preparing: runtime.localPreparing.value,
      hasNoModel: localModelsStatus.value === 'unavailable',
    })
    // The host words its reasons in Chinese.
    const isEnglish = i18n.global.locale.value === 'en-US'
    // In English the empty reason makes the translated description and tooltip step in.
    const reason = isEnglish ? '' : runtime.localUnavailableReason.value
    const text = (key: string) => t(`chat.taskType.${key}`)
    return {
      ...option,
      description: reason || text(option.description),
      tooltip: option.disabled && reason ? reason : text(option.tooltip),
      hint: option.hint && text(option.hint),
      actionLabel:
        option.actionLabel && text(isRetrying.value ? 'retryingRuntime' : option.actionLabel),
    }
  })

  async function retryRuntime(): Promise<void> {
    // Keeps a second click from restarting the runtime during an attempt.
    if (isRetrying.value) return
    isRetrying.value = true
    try {
      await window.api.sandbox.retryLocalRuntime()
      // Asked anew after the retry, since what was known before describes the runtime that failed.
      await runtime.ensureCapability(true)
    } finally {
      isRetrying.value = false
    }
  }

  const actions: Record<LocalAction, () => unknown> = {
    settings: () => router.push({ name: 'settings' }),
    cloud: () => choose('cloud'),
    retry: retryRuntime,
  }

  void runtime.ensureCapability()
  onMounted(() => void loadModels('local'))
  // Nobody is left with a choice that can't work.
  watchEffect(() => {
    // Waits for the probe, so a local choice isn't lost before anything is known. A runtime that
    // is preparing or recoverable is not disabled and keeps the choice. The effect runs again when
    // these values change, so it also acts on a later loss.
    if (runtime.resolved.value && local.value.disabled && normalizeTaskType(current()) === 'local')
      choose('cloud')
  })

  return { isProbing: computed(() => !runtime.resolved.value), local, isRetrying, actions }
}
