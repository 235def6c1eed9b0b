/*
 * Gathers what arrives for registered sessions while they run in the background and, when a result
 * or an error ends one, stores the answer, shows a toast and lets the message queue go on. Three
 * maps share the session id as their key: the session, its text so far and its drawn snapshot. A
 * session has to be registered before its messages count, and it stays known after its end until
 * it is unregistered. Both ways of ending go through `finish` and then `announce`, in that order,
 * because the second deletes the text that the first stores.
 */
import { log } from '../text/hostLog'
import { assistantMessage, extractAssistantText, textDeltaOf } from './backgroundSession'
import type { BackgroundSession, StreamMessage } from './backgroundSession'
import { chatShell } from './chatShell'
import { persistMessages } from './persistMessages'

const NEXT_MESSAGE_DELAY_MS = 100
const TOPIC_MAX_CHARS = 40

/**
 * A subtype that is not listed here is announced as an error.
 */
const OUTCOMES: Record<string, [text: string, type: 'success' | 'info']> = {
  success: ['已完成', 'success'],
  interrupted: ['已停止', 'info'],
}

/** Gathers the answers of conversations that the user has left, and stores them when they end. */
export function createBackgroundSessionManager() {
  const sessions = new Map<string, BackgroundSession>()
  const texts = new Map<string, string>()
  const snapshots = new Map<string, string>()

  // Puts the answer before the error, so a stream that broke off after 'a' is stored as 'a' and
  // then the error line. An answer of white space alone is not stored. Persisting comes last
  // because it reads the list filled here.
  function finish(session: BackgroundSession, resultSubtype: string, error?: string): void {
    const { sessionId, messages } = session
    // First of all, so that an end that arrives twice counts once.
    Object.assign(session, { isComplete: true, resultSubtype })
    const text = texts.get(sessionId)?.trim()
    if (text) messages.push(assistantMessage(text))
    if (error) messages.push(assistantMessage(`⚠️ 错误: ${error}`))
    persistMessages(session)
  }

  function announce({ sessionId, taskId }: BackgroundSession, subtype: string): void {
    const title = window.TaskStore?.getById(taskId)?.title || '后台任务'
    const [outcome, type] = OUTCOMES[subtype] ?? ['执行出错', 'error']
    window.showToast?.(`${title} ${outcome}`, type)
    chatShell().removeStreamingSession?.(sessionId)
    texts.delete(sessionId)
    // The queue is looked up when the timer fires, not when the session ends.
    setTimeout(() => window.MessageQueue?.consumeNext(sessionId), NEXT_MESSAGE_DELAY_MS)
  }

  function endWithResult(session: BackgroundSession, subtype = 'unknown'): void {
    // Without any text a failed end would leave no trace in the conversation, so an error line is
    // stored instead. With the text 'ab' and an unlisted subtype, just 'ab' is stored, though the
    // toast still tells of an error.
    const isEmpty = !texts.get(session.sessionId)?.trim()
    const hasFailed = isEmpty && !Object.hasOwn(OUTCOMES, subtype)
    finish(session, subtype, hasFailed ? '任务执行出错' : undefined)
    window.TaskStore?.update(session.taskId, { status: 'completed', unread: true })
    announce(session, subtype)
  }

  function endWithError(session: BackgroundSession, error = 'unknown'): void {
    finish(session, 'error', error)
    announce(session, 'error')
  }

  function rename({ taskId }: BackgroundSession, topic: unknown): void {
    // A topic that is no string, or blank, leaves the task's title alone; trimming comes first, so
    // leading spaces do not use up the 40 characters.
    const title = typeof topic === 'string' ? topic.trim().slice(0, TOPIC_MAX_CHARS) : ''
    if (title) window.TaskStore?.update(taskId, { title })
  }

  function take(session: BackgroundSession, message: StreamMessage): void {
    const { sessionId } = session
    switch (message.type) {
      case 'stream_event':
        // Registering put an empty string here; without it the first piece would be added to
        // undefined and the text would begin with that word.
        texts.set(sessionId, texts.get(sessionId) + textDeltaOf(message))
        break
      case 'assistant': {
        const text = extractAssistantText(message)
        // The whole text takes the place of the pieces, as adding it would double the answer. A
        // message without text keeps the pieces: 'a' followed by '' stays 'a'.
        if (text) texts.set(sessionId, text)
        break
      }
      case 'topic':
        rename(session, message.topic)
        break
      case 'result':
        // An empty subtype becomes undefined, so that the default 'unknown' applies.
        endWithResult(session, message.subtype || undefined)
        break
      case 'error':
        endWithError(session, message.error || undefined)
    }
  }

  return {
    register(session: BackgroundSession): void {
      const { sessionId } = session
      // Registering again keeps the first session object and the text gathered so far.
      if (sessions.has(sessionId)) return log(`[BgSession] 已注册，忽略: ${sessionId}`)
      sessions.set(sessionId, session)
      texts.set(sessionId, '')
    },
    unregister(sessionId: string): BackgroundSession | null {
      const session = sessions.get(sessionId) ?? null
      // From here on `handleMessage` returns false for this id; the caller gets the session
      // object, or null if there was none.
      for (const map of [sessions, texts, snapshots]) map.delete(sessionId)
      return session
    },
    get: (sessionId: string) => sessions.get(sessionId) ?? null,
    getBySourceId: (sourceId: string) =>
      [...sessions.values()].find((session) => session.sourceId === sourceId) ?? null,
    isBackground: (sessionId: string) => sessions.has(sessionId),
    getAll: () => [...sessions.values()],

    /** False for a message that the chat on the screen handles itself. */
    handleMessage({ sessionId, message }: { sessionId: string; message: StreamMessage }): boolean {
      const session = sessions.get(sessionId)
      if (!session) return false
      // Messages after the end are swallowed but still answered with true, so that the chat on the
      // screen does not take them for its own.
      if (!session.isComplete) take(session, message)
      return true
    },

    setAccumulatedText(sessionId: string, text: string): void {
      // The entry exists from registering until the end is announced; a text set outside that time
      // is dropped.
      if (texts.has(sessionId)) texts.set(sessionId, text)
    },
    getAccumulatedText: (sessionId: string) => texts.get(sessionId) ?? '',
    /** The message list as it was drawn: tool calls have no other record. */
    setDomSnapshot(sessionId: string, html: string): void {
      if (sessions.has(sessionId)) snapshots.set(sessionId, html)
      else log(`[BgSession] 未注册，不保存快照: ${sessionId}`)
    },
    getDomSnapshot: (sessionId: string) => snapshots.get(sessionId) ?? '',
  }
}
