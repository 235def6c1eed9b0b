import { readonly, ref } from 'vue'
import type { ExpertBinding, InitSessionResult } from '../../../shared/hostServices'
import type { ContentBlock, PromptOptions, SessionNotification } from '../../../shared/session'
import { TASK_TYPE_LOCAL } from '../../../shared/taskType'
import type { TaskType } from '../../../shared/taskType'
import { createCloudSlot } from './cloudSlot'
import { isFrameForSession, readFrameInfo } from './frameOwnership'

type OnFrame = (frame: SessionNotification) => void

export interface ConnectParams {
  taskType?: TaskType
  model?: string
  systemPrompt?: string
  expertList?: ExpertBinding[]
}

export interface PromptCallbacks {
  onMessage?: OnFrame
  onTurnEnd?(end: { stopReason: string }): void
  onError?(error: unknown): void
}

/** The host's name for a canvas's session; its workspace on this machine is called by it too. */
export const canvasSessionKey = (canvasId: number) => `canvas-${canvasId}`

function host() {
  const { sandbox } = window.api ?? {}
  if (sandbox) return sandbox
  throw new Error('[useSandboxSession] window.api.sandbox 不可用：需运行在客户端渲染层')
}

function guarded<Argument>(
  name: string,
  callback: ((argument: Argument) => void) | undefined,
  argument: Argument,
) {
  try {
    callback?.(argument)
  } catch (error) {
    console.error(`[useSandboxSession] ${name} callback error:`, error)
  }
}

/** A canvas's own agent session: asks the host for it, and picks its frames out of all that arrive. */
export function useSandboxSession(canvasId: number) {
  const sessionKey = canvasSessionKey(canvasId)
  const connectionState = ref<'idle' | 'connected' | 'disconnected'>('idle')
  const isPrompting = ref(false)
  const slot = createCloudSlot()
  let taskType: TaskType = 'cloud'
  let model = ''
  let systemPrompt = ''
  let sessionId = ''
  let sandboxId = ''
  let onFrame: OnFrame | undefined
  let isListening = false
  let hasWarned = false
  /** Of the prompt that runs; an older one that settles late ends nothing. */
  let prompts = 0

  const isLocal = () => taskType === TASK_TYPE_LOCAL
  const frameKey = () => (isLocal() ? sessionKey : sessionId)
  /** Undefined means the session that all cloud canvases share. */
  const hostKey = () => (isLocal() ? sessionKey : undefined)

  function receive(frame: SessionNotification): void {
    if (isFrameForSession({ currentSessionId: sessionId && frameKey(), frame }))
      return guarded('onMessage', onFrame, frame)
    const { mode, sid } = readFrameInfo(frame)
    if (!sessionId || sid || mode === 'history' || hasWarned) return
    hasWarned = true
    console.warn('[useSandboxSession] 丢弃无 sessionId 的实时通知帧（防跨会话串扰）')
  }

  function listen(): void {
    if (!isListening) window.api.events?.on('sandbox:notification', receive)
    isListening = true
  }

  async function open(params: ConnectParams, forceNew: boolean): Promise<InitSessionResult> {
    const sandbox = host()
    taskType = params.taskType ?? 'cloud'
    model = params.model || model
    systemPrompt = params.systemPrompt || systemPrompt
    if (!isLocal()) slot.take()
    const result = await sandbox.initSession({
      sessionKey,
      featureType: 'canvas',
      scene: 'canvas',
      systemPrompt,
      expertList: params.expertList ?? [],
      selectedModel: model,
      forceNew,
      taskType: params.taskType as TaskType,
    })
    sessionId = result.sessionId || ''
    sandboxId = result.sandboxId || ''
    connectionState.value = 'connected'
    return result
  }

  async function sandboxConnect(params: ConnectParams): Promise<InitSessionResult> {
    const result = await open(params, true)
    listen()
    return result
  }

  /** The host replays the past before anybody can know whose it is, so all frames are kept till then. */
  async function sandboxRestore(
    params: ConnectParams,
    onMessage?: OnFrame,
  ): Promise<InitSessionResult> {
    const { events } = window.api ?? {}
    const captured: SessionNotification[] = []
    const capture: OnFrame = (frame) => void captured.push(frame)
    if (isListening) events?.off('sandbox:notification', receive)
    isListening = false
    events?.on('sandbox:notification', capture)
    onFrame = onMessage
    try {
      const result = await open(params, false)
      captured.forEach(receive)
      return result
    } catch (error) {
      onFrame = undefined
      throw error
    } finally {
      events?.off('sandbox:notification', capture)
      if (connectionState.value === 'connected') listen()
    }
  }

  function promptOptions(expertSlug?: string): PromptOptions {
    return {
      ...(isLocal() && { sessionKey, ...(expertSlug !== undefined && { expertSlug }) }),
      ...(model && { model, _meta: { 'spindrel-ext': { model } } }),
      ...(systemPrompt && { systemPrompt }),
    }
  }

  /** Never rejects for what the host refuses: that goes to `onError`. */
  async function sandboxPrompt(
    text: string,
    callbacks: PromptCallbacks = {},
    contentBlocks: ContentBlock[] = [],
    extras: { expertSlug?: string } = {},
  ): Promise<{ stopReason: string }> {
    const sandbox = host()
    const own = ++prompts
    isPrompting.value = true
    onFrame = callbacks.onMessage
    try {
      const input = contentBlocks.length > 0 ? contentBlocks : text
      const result = await sandbox.prompt(input, promptOptions(extras.expertSlug))
      const end = { stopReason: result?.stopReason || 'end_turn' }
      guarded('onTurnEnd', callbacks.onTurnEnd, end)
      return end
    } catch (error) {
      guarded('onError', callbacks.onError, error)
      return { stopReason: 'error' }
    } finally {
      if (own === prompts) isPrompting.value = false
    }
  }

  async function sandboxCancel(): Promise<void> {
    const sandbox = host()
    prompts++
    isPrompting.value = false
    if (isLocal() || slot.isOwn()) await sandbox.cancel(hostKey())
  }

  function sandboxSetModel(id: string): void {
    model = id
    if (isLocal() || !sessionId || !slot.isOwn()) return
    void window.api?.sandbox?.setModel(id).catch(() => {})
  }

  async function sandboxDisconnect(): Promise<void> {
    window.api?.events?.off('sandbox:notification', receive)
    isListening = false
    onFrame = undefined
    sandboxId = ''
    const isOurs = isLocal() ? sessionId !== '' : slot.release()
    if (isOurs) await window.api?.sandbox?.disconnect(hostKey()).catch(() => {})
    connectionState.value = 'disconnected'
  }

  return {
    connectionState: readonly(connectionState),
    isPrompting: readonly(isPrompting),
    sandboxConnect,
    sandboxRestore,
    sandboxPrompt,
    sandboxCancel,
    sandboxSetModel,
    sandboxDisconnect,
    /** False once another canvas has taken the cloud session. */
    isHeld: () => connectionState.value === 'connected' && (isLocal() || slot.isOwn()),
    hostKey,
    getSdkSessionId: () => sessionId,
    getSandboxId: () => sandboxId,
    getSessionKey: () => sessionKey,
  }
}

export type SandboxSession = ReturnType<typeof useSandboxSession>
