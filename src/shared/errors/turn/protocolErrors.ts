import { NETWORK_ERROR_CODE, resolveNetworkErrorKind } from '../networkErrors'
import { actionOf } from './actions'
import type { ErrorAction, ErrorActionType, TurnErrorDeps } from './types'

/** Codes of failed requests to the agent, and two of the client's own. */
const ACP_ERROR_CODES = {
  INVALID_PARAMS: '-32602',
  INTERNAL_ERROR: '-32603',
  SERVER_ERROR: '-32000',
  REQUEST_CANCELLED: '-32800',
  PARSE_ERROR: '-32700',
  INVALID_REQUEST: '-32600',
  METHOD_NOT_FOUND: '-32601',
  AUTH_REQUIRED: '-32002',
  FORBIDDEN: '-32003',
  SESSION_CONNECT_TIMEOUT: 'session_connect_timeout',
  SESSION_LOAD_TIMEOUT: 'session_load_timeout',
} as const

export interface AcpErrorDescriptor {
  errorType: string
  code?: string
  neutralMessage: string
  rawMessage?: string
  actions: ErrorActionType[]
  /** The offered way out loses the conversation's history. */
  clearsHistory: boolean
  action?: ErrorAction
}

interface Entry {
  type: string
  text: string
  showsRaw?: boolean
  actions: ErrorActionType[]
}

const RETRY_OR_REBUILD: ErrorActionType[] = ['retry', 'rebuild_sandbox']
const protocolError: Entry = {
  type: 'protocol_error',
  text: 'protocolError',
  showsRaw: true,
  actions: RETRY_OR_REBUILD,
}

const REGISTRY = new Map<string, Entry>([
  [
    ACP_ERROR_CODES.INVALID_PARAMS,
    { type: 'invalid_params', text: 'invalidParams', showsRaw: true, actions: RETRY_OR_REBUILD },
  ],
  [
    ACP_ERROR_CODES.INTERNAL_ERROR,
    { type: 'internal_error', text: 'internalError', showsRaw: true, actions: RETRY_OR_REBUILD },
  ],
  [
    ACP_ERROR_CODES.SERVER_ERROR,
    { type: 'server_busy', text: 'serverBusy', showsRaw: true, actions: RETRY_OR_REBUILD },
  ],
  [ACP_ERROR_CODES.REQUEST_CANCELLED, { type: 'cancelled', text: 'cancelled', actions: ['retry'] }],
  [ACP_ERROR_CODES.PARSE_ERROR, protocolError],
  [ACP_ERROR_CODES.INVALID_REQUEST, protocolError],
  [ACP_ERROR_CODES.METHOD_NOT_FOUND, protocolError],
  [
    ACP_ERROR_CODES.AUTH_REQUIRED,
    { type: 'auth_expired', text: 'authExpired', actions: ['config_key'] },
  ],
  [
    ACP_ERROR_CODES.FORBIDDEN,
    { type: 'forbidden', text: 'forbidden', actions: ['rebuild_sandbox'] },
  ],
  [
    ACP_ERROR_CODES.SESSION_CONNECT_TIMEOUT,
    { type: 'connect_timeout', text: 'connectTimeout', actions: RETRY_OR_REBUILD },
  ],
  [
    ACP_ERROR_CODES.SESSION_LOAD_TIMEOUT,
    { type: 'load_timeout', text: 'loadTimeout', actions: RETRY_OR_REBUILD },
  ],
])

const withRaw = (text: string, raw?: string) => (raw?.trim() ? `${raw.trim()}\n${text}` : text)

function describe(t: TurnErrorDeps['t'], code?: string | number, raw?: string): AcpErrorDescriptor {
  const known = code ? REGISTRY.get(String(code)) : undefined
  if (known) {
    const text = t(`chat.errors.acp.${known.text}`)
    return {
      errorType: known.type,
      code: String(code),
      neutralMessage: known.showsRaw ? withRaw(text, raw) : text,
      ...(known.showsRaw && { rawMessage: raw }),
      actions: [...known.actions],
      clearsHistory: known.actions.includes('rebuild_sandbox'),
    }
  }
  const kind = resolveNetworkErrorKind(raw)
  if (kind)
    return {
      errorType: 'unknown',
      code: NETWORK_ERROR_CODE,
      neutralMessage: t(`chat.errors.network.${kind}`),
      rawMessage: raw,
      actions: ['retry'],
      clearsHistory: false,
    }
  return {
    errorType: 'unknown',
    ...(code !== undefined && { code: String(code) }),
    neutralMessage: withRaw(t('chat.errors.acp.unknown'), raw),
    rawMessage: raw,
    actions: [...RETRY_OR_REBUILD],
    clearsHistory: true,
  }
}

/** A neutral description in protocol terms, for failures that no handler of the chain claims. */
export function getAcpErrorDescriptor(
  t: TurnErrorDeps['t'],
  code?: string | number,
  raw?: string,
): AcpErrorDescriptor {
  const descriptor = describe(t, code, raw)
  const [primary] = descriptor.actions
  return { ...descriptor, ...(primary && { action: actionOf(t, primary) }) }
}
