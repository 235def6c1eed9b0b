/*
 * Keeps the state of the expert panel: the loaded list, which expert is selected, and how far that
 * expert's plug-in is. Selecting an expert starts a look at the plug-in, either on this machine
 * for a local task or in the session's sandbox; selecting the same one again withdraws it. Looks
 * are numbered, so that a slow answer for an earlier choice doesn't overwrite the status of a
 * later one. Apart from that, a watcher prepares the plug-in as soon as the confirmed expert
 * changes.
 */
import { ref, watch } from 'vue'
import { useExpertStore } from '../../experts/catalogue/useExpertStore'
import { installExpertPlugins } from '../../experts/delivery/installExpertPlugins'
import { buildExpertPluginItems } from '../../experts/delivery/pluginItems'
import { preinstallExpertPluginToUserSandbox } from '../../experts/delivery/preinstallExpertPlugin'
import { prepareLocalExpert, prewarmLocalExpert } from '../../experts/delivery/prepareLocalExpert'
import { reportBusiness } from '../../reporting/bizTracker'
import { toExpertSnapshot } from '../prompt/corePrompts'
import type { CanvasChatState, CanvasExpert, ExpertReadyStatus } from '../workspace/types'
import { toCanvasExpert } from './expertRecords'

/** Invites an expert into the conversation, and tells when its plug-in is in place. */
export function createCanvasExperts(state: CanvasChatState) {
  const { canvasId, experts, session, sessionTaskType } = state
  const { selectedExpertId, activeExpertId, confirmedExpert } = state
  const expertLoading = ref(false)
  const isExpertExpanded = ref(false)
  const expertReadyStatus = ref<ExpertReadyStatus>('idle')
  const isLocal = () => sessionTaskType.value === 'local'
  /** The newest look at a plug-in is the only one that counts. */
  let looks = 0

  async function refreshExperts(): Promise<void> {
    const catalogue = useExpertStore()
    expertLoading.value = true
    try {
      await catalogue.ensureLoaded()
      experts.value = catalogue.experts.map(toCanvasExpert)
    } catch (error) {
      // A failed load is only logged: the list stays as it was, and an empty one is asked for
      // again when the panel is next opened.
      console.warn('[useCanvasChatWorkspace] experts not loaded:', error)
    } finally {
      expertLoading.value = false
    }
  }

  async function findReadiness(
    expert: CanvasExpert | undefined,
    isStopped: () => boolean,
  ): Promise<ExpertReadyStatus> {
    // Without a `skillSlug` there is nothing to install, so no expert at all also counts as
    // 'ready'.
    if (!expert?.skillSlug) return 'ready'
    const snapshot = toExpertSnapshot(expert)
    if (isLocal()) return (await prepareLocalExpert(snapshot)).ok ? 'ready' : 'failed'
    const id = session.getSandboxId()
    // Their skills come along when the first message opens a session.
    if (!id) return 'idle'
    // The session can close or get another sandbox during the install, so this is asked before it,
    // through `isLeft` while it runs, and once more after it.
    const isOpen = () => session.isHeld() && session.getSandboxId() === id
    const outcome =
      isOpen() &&
      (await installExpertPlugins(buildExpertPluginItems(snapshot), {
        id,
        withSession: (look) => look(session.hostKey()),
        isLeft: () => isStopped() || !isOpen(),
        onRefused: () => void (expertReadyStatus.value = 'failed'),
      }))
    // Else the next start of a session looks again.
    return outcome && isOpen() ? outcome : expertReadyStatus.value
  }

  async function ensureExpertPluginInstalled(): Promise<void> {
    // Inviting A takes number 1 and inviting B number 2; when A's look ends, 1 is no longer the
    // newest and its status is dropped.
    const own = ++looks
    const isStopped = () => own !== looks
    // A rejection becomes 'failed' here, which lets callers start this without awaiting or
    // catching it.
    const status = await findReadiness(confirmedExpert.value, isStopped).catch(
      (): ExpertReadyStatus => 'failed',
    )
    if (!isStopped()) expertReadyStatus.value = status
  }

  function withdraw(): void {
    // Counting up without a new look makes a running one outdated, so its late 'ready' can't
    // replace 'idle'.
    looks++
    selectedExpertId.value = activeExpertId.value = null
    expertReadyStatus.value = 'idle'
  }

  function invite(id: string): void {
    selectedExpertId.value = activeExpertId.value = id
    expertReadyStatus.value = 'installing'
    reportBusiness({
      name: 'canvas_invite_expert',
      canvas_id: String(canvasId),
      expert_id: id,
    })
    // This runs at once up to its first await, so the ids and 'installing' have to be set before
    // it.
    void ensureExpertPluginInstalled()
  }

  // The watcher isn't immediate: an expert already confirmed at creation is not warmed until the
  // value changes.
  const stopWarming = watch(confirmedExpert, (expert) => {
    if (!expert) return
    const snapshot = toExpertSnapshot(expert)
    if (isLocal()) prewarmLocalExpert(snapshot)
    else void preinstallExpertPluginToUserSandbox(snapshot)
  })

  return {
    expertLoading,
    isExpertExpanded,
    expertReadyStatus,
    refreshExperts,
    ensureExpertPluginInstalled,
    stopWarming,
    toggleExpertPanel(): void {
      isExpertExpanded.value = !isExpertExpanded.value
      if (isExpertExpanded.value && experts.value.length === 0) void refreshExperts()
    },
    toggleExpertSelect(id: string): void {
      isExpertExpanded.value = false
      if (id === selectedExpertId.value) withdraw()
      else invite(id)
    },
    handleExpertTagClick(id: string): void {
      // Only the active mark is switched; the expert stays selected and the plug-in's status is
      // untouched.
      activeExpertId.value = activeExpertId.value === id ? null : id
    },
  }
}
