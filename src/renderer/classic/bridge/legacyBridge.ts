/*
 * Gives components one object through which they reach the globals of the classic scripts for
 * sign-in, events, the login dialog and tasks. The globals are looked up at each call, so scripts
 * that load later are picked up without a new bridge. Where one is missing, calls fall back to
 * stored settings, an empty value or no effect, and event handlers wait for the bus.
 */
import { useUserStore } from '../../account/useUserStore'
import { readSpindrelUser } from '../storage/storedSettings'
import { clearPendingEventBind, scheduleEventBindWhenReady } from './deferredBind'

type Handler = (payload?: any) => void

const EVENT_KEYS = [
  'AUTH_LOGIN',
  'AUTH_LOGOUT',
  'USER_SWITCHED',
  'ROLE_SWITCH',
  'TASKS_CHANGED',
  'TASK_DETAIL_OPEN',
  'CHAT_LOAD',
  'PAGE_CHANGED',
  'SKILL_INSTALL',
] as const

/** Read from the table of the moment, since the classic scripts bring a larger one. */
const keys = Object.defineProperties(
  {},
  Object.fromEntries(EVENT_KEYS.map((key) => [key, { get: () => window.Events?.[key] }])),
) as Readonly<Partial<Record<(typeof EVENT_KEYS)[number], string>>>

/**
 * Repeats the same values under several spellings, so that readers of either form find them. The
 * display name is the nickname, else the user name, else the id.
 */
function userFromSettings(): Record<string, unknown> | null {
  const user = readSpindrelUser()
  if (!user) return null
  const { userId, userName, userNickname, enterprise } = user
  const name = userNickname || userName || userId
  return {
    user_id: userId,
    userId,
    username: userName,
    userName,
    UserName: name,
    Nickname: name,
    nickname: name,
    enterprise,
  }
}

const bridge = {
  auth: {
    // Either source is enough, so a user found only in the stored settings counts as signed in
    // even without a token.
    isLoggedIn: () => useUserStore().isLoggedIn || readSpindrelUser() !== undefined,
    loadUserInfo: () => window.AuthUtils?.loadUserInfo() ?? userFromSettings(),
    getAuthToken: () => window.AuthUtils?.getAuthToken() || '',
  },
  events: {
    keys,
    // The event may be undefined because its key is read from a table that can lack it. Such a
    // call is ignored.
    on(event: string | undefined, handler: Handler): void {
      if (!event) return
      if (window.EventBus?.on) window.EventBus.on(event, handler)
      else scheduleEventBindWhenReady(event, handler)
    },
    // Both steps are needed: the handler may still be waiting for the bus or be bound already, and
    // a wait left running would bind it after its removal.
    off(event: string | undefined, handler: Handler): void {
      if (!event) return
      clearPendingEventBind(event, handler)
      window.EventBus?.off?.(event, handler)
    },
    // Unlike a handler, an event doesn't wait: emitted before the bus exists, it is lost.
    emit(event: string | undefined, payload?: unknown): void {
      if (event) window.EventBus?.emit(event, payload)
    },
  },
  login: {
    openDialog: () => window.__qfSetLoginDialogVisible?.(true),
    closeDialog: () => window.__qfSetLoginDialogVisible?.(false),
  },
  task: {
    // Without the task store, reads yield an empty list or undefined, and changes report null or
    // false instead of throwing.
    getAll: () => window.TaskStore?.getAll() ?? [],
    getById: (id: string) => window.TaskStore?.getById(id),
    update: (id: string, patch: object) => window.TaskStore?.update(id, patch) ?? null,
    remove: (id: string) => window.TaskStore?.remove(id) ?? false,
  },
}

/** The components' one way to the classic scripts, any of which may be missing. */
export const useLegacyBridge = () => bridge
