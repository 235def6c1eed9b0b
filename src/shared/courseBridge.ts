/** Who sends a message: the application that shows a course page, or the page in its frame. */
export const SOURCE_HOST = 'quenloft'
export const SOURCE_GUEST = 'lumbrook-course'

/** What the application tells a course page. */
export const HostAction = {
  INIT_TOOLBAR_DATA: 'QF_INIT_TOOLBAR_DATA',
  UPDATE_MODES: 'QF_UPDATE_MODES',
  UPDATE_MODELS: 'QF_UPDATE_MODELS',
  UPDATE_SKILLS: 'QF_UPDATE_SKILLS',
  UPDATE_CONNECTOR: 'QF_UPDATE_CONNECTOR',
  INIT_EXPERTS: 'QF_INIT_EXPERTS',
  /** Answers a request to pick files, by its `pickId`. */
  FILE_PICK_RESULT: 'QF_FILE_PICK_RESULT',
  CHAT_STREAM_DELTA: 'QF_CHAT_STREAM_DELTA',
  CHAT_STREAM_END: 'QF_CHAT_STREAM_END',
  CHAT_STREAM_ERROR: 'QF_CHAT_STREAM_ERROR',
  /** The page closes its menus and dialogs and returns to its list of courses. */
  RESET_UI: 'QF_RESET_UI',
  /** The frame lives on out of sight: nothing plays there. */
  PAUSE_MEDIA: 'QF_PAUSE_MEDIA',
  SWITCH_SPACE: 'QF_SWITCH_SPACE',
} as const

/** What a course page asks of the application. */
export const GuestAction = {
  COURSE_READY: 'COURSE_READY',
  TOOLBAR_ACTION: 'COURSE_TOOLBAR_ACTION',
  /** The application runs it as a chat of its own. */
  CHAT_SEND: 'COURSE_CHAT_SEND',
  CONNECT_PELLORY: 'COURSE_CONNECT_PELLORY',
  TOGGLE_PELLORY: 'COURSE_TOGGLE_PELLORY',
  /** A chat that stays within the course page, which gets the answer as a stream. */
  CHAT_SDK_QUERY: 'COURSE_CHAT_SDK_QUERY',
  CHAT_SDK_ABORT: 'COURSE_CHAT_SDK_ABORT',
  OPEN_WORKSPACE: 'COURSE_OPEN_WORKSPACE',
  CLOSE_WORKSPACE: 'COURSE_CLOSE_WORKSPACE',
  REQUEST_FILE_PICK: 'COURSE_REQUEST_FILE_PICK',
} as const

type ValueOf<T> = T[keyof T]

export type BridgeSource = typeof SOURCE_HOST | typeof SOURCE_GUEST
export type HostActionName = ValueOf<typeof HostAction>
export type GuestActionName = ValueOf<typeof GuestAction>

export interface BridgeMessage {
  source: BridgeSource
  action: HostActionName | GuestActionName
  payload?: unknown
  /** Milliseconds since the epoch. */
  ts: number
}
