import { setTimeout as wait } from 'node:timers/promises'
import { assertZuvPermissionMode } from '../../../../shared/localRuntime'
import type {
  ContextPressure,
  FollowItem,
  ModelSelection,
  ZuvContentBlock,
} from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import { bindExpert } from '../../experts/sessionExpertBinding'
import { codedError } from '../codedError'
import type { ProgramPlugins } from '../home/homeLayout'
import { writeExpertAgentsMd } from '../home/systemPromptFile'
import type { ZuvPaths } from '../home/zuvPaths'
import type { CredentialSource, SearchConfigSource } from '../host/bridges'
import { createZuvInteractions } from '../interactions/zuvInteractions'
import type { Interaction } from '../interactions/zuvInteractions'
import { createSessionRegistry } from '../sessions/sessionRegistry'
import { createTurnActivity } from '../sessions/turnActivity'
import { watchTurn } from '../sessions/watchTurn'
import { createZuvSession } from '../sessions/zuvSession'
import { createHostConnection } from './hostConnection'
import { createModelConfiguration } from './modelConfiguration'
import { prepareRuntimeHome } from './prepareRuntimeHome'
import { createRuntimeCalls, LOSS_NOTICE_MS, wasRefused } from './runtimeCalls'
import { createSessionKeys } from './sessionKeys'
import { uploadFileBinary } from './uploadFileBinary'

/** What the owner hears, each time with its own key of the session. */
export interface ZuvRuntimeHooks {
  /** Before anything is said in it, so that it is found again whatever happens then. */
  onSessionMade(sessionKey: string, sessionId: string): Promise<void>
  onItem(sessionKey: string, item: FollowItem): void
  onContextPressure(sessionKey: string, value: ContextPressure): void
  onInteraction(sessionKey: string, interaction: Interaction): void
  onInteractionCancelled(sessionKey: string, interaction: Interaction): void
  /** The instance is of no more use. */
  onFatalError(error: Error): void
}

export interface ZuvRuntimeOptions extends ProgramPlugins {
  paths: ZuvPaths
  legacyHome: string
  permissionMode: string
  credentialSnapshot?: CredentialSource
  searchConfigSnapshot?: SearchConfigSource
  hooks: ZuvRuntimeHooks
  onLog(line: string): void
  onStderr(summary: string): void
}

export interface Query {
  sessionKey: string
  cwd: string
  content: ZuvContentBlock[]
  model?: ModelSelection
  agentsMd?: string
  /** Who speaks from now on; empty for nobody, absent to leave it. */
  expertSlug?: string
}

const OWNED_BY_ANOTHER = /already owned by an active write handle/i

function explainOwner(error: unknown): never {
  if (!OWNED_BY_ANOTHER.test(messageOf(error))) throw error
  throw new Error(
    '本地会话被另一个客户端实例占用（检测到重复启动），请完全退出后只保留一个客户端再试',
    { cause: error },
  )
}

/** The program's one way to the agent runtime of this machine; it starts and ends with it. */
export function createZuvRuntimeInstance(options: ZuvRuntimeOptions) {
  const { paths, hooks, onLog: log } = options
  const permissionMode = assertZuvPermissionMode(options.permissionMode)
  let isConfiguring = false
  /** Messages on their way to the runtime, which knows nothing of them yet. */
  let queries = 0

  const callRpc = createRuntimeCalls(() => connection.current(), log)
  const session = createZuvSession(callRpc)
  const keys = createSessionKeys(session.create, hooks.onSessionMade)
  const { keyOf } = keys
  const activity = createTurnActivity()
  const interactions = createZuvInteractions({
    send: (clientId, eventId, outcome) => callRpc('$events/result', { clientId, eventId, outcome }),
    onAsked: (asked) => hooks.onInteraction(keyOf(asked.sessionId), asked),
    onWithdrawn: (asked) => hooks.onInteractionCancelled(keyOf(asked.sessionId), asked),
  })
  const registry = createSessionRegistry({
    onItem: (sessionId, item) =>
      session.isOfUse(sessionId, item) && hooks.onItem(keyOf(sessionId), item),
    onTurnEnd: session.noteTurnEnd,
    onContextPressure: (sessionId, value) => hooks.onContextPressure(keyOf(sessionId), value),
  })
  const { credentialSnapshot, searchConfigSnapshot, onStderr } = options
  const connection = createHostConnection({
    host: { ...paths, permissionMode, credentialSnapshot, searchConfigSnapshot, onStderr },
    parts: { registry, interactions, activity, log },
    onLost(error) {
      session.failAll(error)
      interactions.reset()
      registry.reset()
      activity.forgetAll()
    },
    onFatalError: hooks.onFatalError,
  })

  async function follow(sessionId: string, isPastWanted = false): Promise<void> {
    const current = await connection.current()
    await current.follow(sessionId, isPastWanted).catch(explainOwner)
  }

  function watch(sessionId: string, ended: Promise<void>): void {
    activity.note(sessionId)
    watchTurn({
      ended,
      // Users may take all the time in the world, and see to one task after the other.
      wasAlive: () => activity.wasAlive(sessionId) || interactions.isUserAwaited(),
      giveUp: (error) => session.giveUpTurn(sessionId, error),
    })
  }

  async function send(
    { sessionKey, cwd, content, model, expertSlug }: Query,
    signal: AbortSignal,
  ): Promise<{ ended: Promise<void> }> {
    const sessionId = await keys.idFor(sessionKey, cwd)
    if (expertSlug !== undefined) await bindExpert(paths.home, sessionId, expertSlug)
    if (model) await session.selectModel(sessionId, model)
    // Last, so that the runtime that gets the message is the one that is heard.
    await follow(sessionId)
    signal.throwIfAborted()
    const turn = await session.prompt(sessionId, content).catch(explainOwner)
    watch(sessionId, turn.ended)
    return turn
  }

  return {
    async start(): Promise<void> {
      await prepareRuntimeHome(paths, options.legacyHome, options, log)
      await connection.start()
    },
    close: connection.close,
    syncCustomCredentials: connection.syncCredentials,
    syncSearchConfig: connection.syncSearchConfig,
    callRpc,
    ...createModelConfiguration(callRpc),

    /** Models don't change while they answer, nor the other way round. */
    async withModelConfiguration<T>(operation: () => Promise<T>): Promise<T> {
      if (isConfiguring || queries > 0 || session.isPrompting())
        throw new Error('本地对话正在生成，请等待本轮结束后保存或删除模型配置')
      isConfiguring = true
      return operation().finally(() => (isConfiguring = false))
    },

    /**
     * Resolves when the runtime has the message, with the promise of the turn's end. A message that was
     * stopped before then is never sent.
     */
    async query(query: Query, signal: AbortSignal): Promise<{ ended: Promise<void> }> {
      const { cwd, agentsMd } = query
      if (isConfiguring) throw new Error('正在更新模型配置，请稍后发送')
      if (agentsMd) writeExpertAgentsMd({ cwd, content: agentsMd })
      queries++
      try {
        return await send(query, signal)
      } catch (error) {
        if (!wasRefused(error)) throw error
        // The runtime had just died, and the next one knows nothing of the message.
        await wait(LOSS_NOTICE_MS)
        return await send(query, signal)
      } finally {
        queries--
      }
    },

    interrupt: async (sessionKey: string) => session.interrupt(keys.idOf(sessionKey) ?? ''),

    async selectModel(sessionKey: string, selection: ModelSelection): Promise<void> {
      const sessionId = keys.idOf(sessionKey)
      if (!sessionId) throw codedError('SESSION_NOT_FOUND', `会话不存在：${sessionKey}`)
      await session.selectModel(sessionId, selection)
    },

    createSession: keys.create,
    getSessionId: keys.idOf,

    /** Opens a session that was there before; tells its past anew, and what is still being asked. */
    async restoreSession(
      sessionId: string,
      sessionKey: string,
      isPastWanted: boolean,
    ): Promise<void> {
      keys.keep(sessionKey, sessionId)
      await follow(sessionId, isPastWanted)
      for (const asked of interactions.openIn(sessionId)) hooks.onInteraction(sessionKey, asked)
    },

    /** It stays with the runtime. */
    async closeSession(sessionKey: string): Promise<void> {
      const sessionId = keys.idOf(sessionKey)
      if (!sessionId) return
      keys.forget(sessionKey)
      activity.forget(sessionId)
      session.leave(sessionId)
      const current = await connection.current()
      current.unfollow(sessionId)
    },

    async uploadFileBinary(upload: {
      sessionKey: string
      cwd: string
      name: string
      bytes: Uint8Array
    }): Promise<{ receiptId: string }> {
      const { sessionKey, cwd, name, bytes } = upload
      const sessionId = await keys.idFor(sessionKey, cwd)
      const send = async () =>
        uploadFileBinary(await connection.current(), { sessionId, name, bytes })
      return send().catch(async (error: unknown) => {
        // Whatever the runtime answers is no such error: it has just died.
        if (!(error instanceof TypeError)) throw error
        await wait(LOSS_NOTICE_MS)
        return send()
      })
    },

    async readAttachment(sessionKey: string, attachmentId: string) {
      const sessionId = keys.idOf(sessionKey)
      if (!sessionId) throw new Error('本地会话尚未建立，无法读取附件')
      const request = { sessionId, attachmentId }
      const { attachment, data } = await callRpc('session/attachment', { request })
      if (!data) throw new Error('附件内容为空或已被清理')
      return { ...attachment, base64: data }
    },

    answerApproval: interactions.answerApproval,
    answerUserQuestion: interactions.answerUserQuestion,
  }
}

export type ZuvRuntimeInstance = ReturnType<typeof createZuvRuntimeInstance>
