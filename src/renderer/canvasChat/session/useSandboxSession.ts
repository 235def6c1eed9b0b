/*
 * Manages one canvas's connection to the agent host, from opening or restoring through prompts to
 * disconnecting. Opening settles task type, model and session id, and these decide which frames
 * are accepted and which key the host is given. Frames pass through one intake to a single current
 * listener, which a restore or prompt replaces. Cloud canvases share a slot, so a panel sends
 * cancel, model change or disconnect for a cloud session only while it holds that slot; local
 * sessions go by their own key.
 */
import { readonly, ref } from 'vue'
import type { ExpertBinding, InitSessionResult } from '../../../shared/hostServices'
import type { ContentBlock, PromptOptions, SessionNotification } from '../../../shared/session'
import { TASK_TYPE_LOCAL } from '../../../shared/taskType'
import type { TaskType } from '../../../shared/taskType'
import { createFrameIntake } from '../../conversation/workspace/session/frameIntake'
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
  // The fallback to an empty object lets a page without the client reach the clear error below
  // instead of failing on the destructuring.
  const { sandbox } = window.api ?? {}
  if (sandbox) return sandbox
  throw new Error('[useSandboxSession] window.api.sandbox 不可用：需运行在客户端渲染层')
}

function guarded<Argument>(
  name: string,
  callback: ((argument: Argument) => void) | undefined,
  argument: Argument,
) {
  // A callback that throws is only logged. Otherwise an error in `onTurnEnd` would land in the
  // catch of `sandboxPrompt` and turn a finished turn into a failed one.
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
  let hasWarned = false
  /** Of the prompt that runs; an older one that settles late ends nothing. */
  let prompts = 0

  const isLocal = () => taskType === TASK_TYPE_LOCAL
  /** By which its frames are known. */
  const ownId = () => (isLocal() && sessionId ? sessionKey : sessionId)
  /** Undefined means the session that all cloud canvases share. */
  const hostKey = () => (isLocal() ? sessionKey : undefined)

  // The listener is looked up for each frame, so replacing `onFrame` takes effect without
  // listening anew.
  const frames = createFrameIntake((frame) => onFrame?.(frame), {
    belongs: (currentSessionId, frame) => isFrameForSession({ currentSessionId, frame }),
    warn(frame) {
      const { mode, sid } = readFrameInfo(frame)
      // Warns once per panel, and only for live frames that name no session; frames of other
      // sessions are expected and dropped silently.
      if (sid || mode === 'history' || hasWarned) return
      hasWarned = true
      console.warn('[useSandboxSession] 丢弃无 sessionId 的实时通知帧（防跨会话串扰）')
    },
  })

  async function open(params: ConnectParams, forceNew: boolean): Promise<InitSessionResult> {
    const sandbox = host()
    // A missing task type sets the panel back to cloud, whereas an empty model or system prompt
    // keeps the value from before.
    taskType = params.taskType ?? 'cloud'
    model = params.model || model
    systemPrompt = params.systemPrompt || systemPrompt
    // Taken before the wait, so the panel that began opening last is the holder, whichever answer
    // arrives first.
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
    // `ownId` depends on what `open` has just set: a local canvas 7 knows its frames by
    // `canvas-7`, a cloud one by the id from the host. Frames returned by this release are not
    // replayed, as a new session has no past to show.
    frames.release(ownId())
    frames.listen()
    return result
  }

  /** The host replays the past before anybody can know whose it is, so all frames are kept till then. */
  async function sandboxRestore(
    params: ConnectParams,
    onMessage?: OnFrame,
    /** Before the frames that were held back, one of which may tell of an end. */
    onOpened?: (result: InitSessionResult) => void,
  ): Promise<InitSessionResult> {
    onFrame = onMessage
    // Both calls must come before `open`, or frames that arrive during the request would be lost
    // or judged without an id.
    frames.listen()
    frames.hold()
    try {
      const result = await open(params, false)
      onOpened?.(result)
      frames.release(ownId()).forEach(frames.replay)
      return result
    } catch (error) {
      // The held frames are let go without a replay. Listening goes on if an earlier connection
      // still counts as connected, though nobody hears the frames until the next prompt or restore
      // sets a listener.
      onFrame = undefined
      frames.release(ownId())
      if (connectionState.value !== 'connected') frames.unlisten()
      throw error
    }
  }

  function promptOptions(expertSlug?: string): PromptOptions {
    // An empty slug is still sent, and only undefined leaves it out; cloud prompts carry neither
    // slug nor key.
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
    // Replaces the former listener even when no `onMessage` is given, in which case the frames go
    // unheard.
    onFrame = callbacks.onMessage
    try {
      const input = contentBlocks.length > 0 ? contentBlocks : text
      const result = await sandbox.prompt(input, promptOptions(extras.expertSlug))
      // An answer without a reason counts as a normal end.
      const end = { stopReason: result?.stopReason || 'end_turn' }
      guarded('onTurnEnd', callbacks.onTurnEnd, end)
      return end
    } catch (error) {
      guarded('onError', callbacks.onError, error)
      return { stopReason: 'error' }
    } finally {
      // Say prompt 1 runs, a cancel raises the count to 2 and a new prompt makes it 3. When prompt
      // 1 settles, 1 is not 3, so the flag stays true for the new one.
      if (own === prompts) isPrompting.value = false
    }
  }

  async function sandboxCancel(): Promise<void> {
    const sandbox = host()
    // Outdates the running prompt and clears the flag at once, without waiting for the host.
    prompts++
    isPrompting.value = false
    if (isLocal() || slot.isOwn()) await sandbox.cancel(hostKey())
  }

  function sandboxSetModel(id: string): void {
    model = id
    // The model is kept in each case and goes along with the next prompt. Only an open cloud
    // session held by this panel is told right away.
    if (isLocal() || !sessionId || !slot.isOwn()) return
    void window.api?.sandbox?.setModel(id).catch(() => {})
  }

  async function sandboxDisconnect(): Promise<void> {
    frames.unlisten()
    onFrame = undefined
    sandboxId = ''
    // `release` also empties the slot, so it is called once and its answer kept. A local session
    // has no slot and is ours as soon as it has an id.
    const isOurs = isLocal() ? sessionId !== '' : slot.release()
    // A failed request is ignored, so the state below becomes `disconnected` regardless.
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
    // The id outlasts a disconnect, which clears the sandbox id but not this one.
    getSdkSessionId: () => sessionId,
    getSandboxId: () => sandboxId,
    getSessionKey: () => sessionKey,
  }
}

export type SandboxSession = ReturnType<typeof useSandboxSession>
