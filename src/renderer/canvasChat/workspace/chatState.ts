/*
 * Builds the one state object that the parts of a canvas's chat share: whoever delivers, repeats
 * or runs a message reads and writes these same refs. The session and the message store are
 * created first, because the store asks the session for its key. Whether the chat is busy, which
 * expert is confirmed and what is known of the stage are computed from the other refs, so they
 * can't be set by themselves.
 */
import { computed, ref, shallowRef } from 'vue'
import type { TaskType } from '../../../shared/taskType'
import { ensureSignedUrl } from '../../canvasData/assets/signedUrls'
import type { CanvasMaterial, CardSource } from '../../canvasData/chat/types'
import { useMessageStore } from '../../conversation/store/useMessageStore'
import { uiModelId } from '../../conversation/workspace/uiModelId'
import { stageMetaOf } from '../prompt/stageMeta'
import { canvasSessionKey, useSandboxSession } from '../session/useSandboxSession'
import type { CanvasChatState, CanvasExpert, LearningInputHandle } from './types'

export interface CanvasChatOptions {
  canvasId: number
  /** As it stands when it is asked for: a canvas can be renamed. */
  canvasTitle(): string
}

export function createChatState({ canvasId, canvasTitle }: CanvasChatOptions): CanvasChatState {
  // Stands at 'cloud' until findConversation learns where the agent runs. The store and modelId
  // read it through functions, so a later change reaches them too.
  const sessionTaskType = ref<TaskType>('cloud')
  const experts = shallowRef<CanvasExpert[]>([])
  // Only an id is kept; confirmedExpert looks it up in the list, and is undefined while no expert
  // there has it.
  const selectedExpertId = ref<string | null>(null)
  const activeStage = ref('')
  const isPreparing = ref(false)
  const isPrompting = ref(false)
  const sessionKey = canvasSessionKey(canvasId)
  const session = useSandboxSession(canvasId)
  const store = useMessageStore({
    getSessionKey: session.hostKey,
    getTaskType: () => sessionTaskType.value,
    ensureSignedUrl,
    getErrorReportContext: () => ({
      scene: 'canvas',
      canvas_id: String(canvasId),
      session_id: sessionKey,
    }),
  })

  return {
    canvasId,
    canvasTitle,
    session,
    store,
    sessionTaskType,
    canvasRuntimeMode: ref(''),
    canvasHasSession: ref(false),
    isSwitchPending: ref(false),
    isPreparing,
    isPrompting,
    isPromptSent: ref(false),
    isBusy: computed(() => isPreparing.value || isPrompting.value),
    experts,
    selectedExpertId,
    activeExpertId: ref(null),
    confirmedExpert: computed(() => experts.value.find(({ id }) => id === selectedExpertId.value)),
    cardMode: ref<CardSource | ''>(''),
    materials: ref<CanvasMaterial[]>([]),
    autoLoadedMaterials: ref<CanvasMaterial[]>([]),
    activeStage,
    stageMeta: computed(() => (activeStage.value ? stageMetaOf(activeStage.value) : null)),
    learningInputRef: shallowRef<LearningInputHandle | null>(null),
    modelId: () => uiModelId(sessionTaskType.value),
  }
}
