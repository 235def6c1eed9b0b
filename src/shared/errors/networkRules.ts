/**
 * Holds the table that links the wording of a network failure to a kind and to the message shown
 * for it. The rules are tried in order, with the general phrases last: "fetch failed: ETIMEDOUT"
 * is a timeout, though the last rule would match it too. A net::ERR_ code that no rule knows is
 * left to a general pattern, and another pattern recognises the messages themselves when they come
 * back as input.
 */
export type NetworkErrorKind =
  | 'offline'
  | 'dns'
  | 'proxy'
  | 'blocked'
  | 'cert'
  | 'timeout'
  | 'refused'
  | 'interrupted'
  | 'unreachable'
  | 'generic'

export interface NetworkErrorRule {
  kind: NetworkErrorKind
  /**
   * Must contain a phrase of FRIENDLY_NETWORK_RE to be known again later. Rules of different kinds
   * need different messages, because the kind of a friendly text is looked up by its message.
   */
  message: string
  /**
   * Must not carry a g flag, with which test would start from where the last match ended.
   */
  pattern: RegExp
}

/**
 * Also stands in when only a nested error or an unlisted net::ERR_ code shows the network failure.
 */
export const NETWORK_ERROR_MESSAGE = '网络连接异常，请检查网络后重试'
export const NETWORK_OFFLINE_MESSAGE = '网络已断开，请检查网络连接后重试'

/** The first rule that matches decides. */
export const NETWORK_ERROR_RULES: NetworkErrorRule[] = [
  {
    kind: 'offline',
    message: NETWORK_OFFLINE_MESSAGE,
    pattern: /ERR_INTERNET_DISCONNECTED|ERR_NETWORK_IO_SUSPENDED|ERR_NETWORK_CHANGED/i,
  },
  {
    kind: 'dns',
    message: '域名解析失败，请检查网络配置后重试',
    pattern: /ERR_NAME_NOT_RESOLVED|ERR_NAME_RESOLUTION_FAILED|\bENOTFOUND\b|\bEAI_AGAIN\b/i,
  },
  {
    kind: 'proxy',
    message: '代理服务器连接失败，请检查代理设置后重试',
    pattern:
      /ERR_PROXY_CONNECTION_FAILED|ERR_TUNNEL_CONNECTION_FAILED|ERR_PROXY_AUTH_(?:UNSUPPORTED|REQUESTED)/i,
  },
  {
    kind: 'blocked',
    message: '请求被拦截（可能是安全软件或网络策略限制），请检查后重试',
    pattern: /ERR_BLOCKED_BY_ORB|ERR_BLOCKED_BY_CLIENT|ERR_BLOCKED_BY_RESPONSE/i,
  },
  {
    kind: 'cert',
    message: 'HTTPS 证书校验失败，请检查网络环境后重试',
    pattern:
      /ERR_CERT_[A-Z_]+|ERR_SSL_[A-Z_]+|\bCERT_HAS_EXPIRED\b|self[- ]signed certificate|unable to verify the first certificate/i,
  },
  {
    kind: 'timeout',
    message: '连接超时，请检查网络后重试',
    pattern:
      /ERR_CONNECTION_TIMED_OUT|ERR_TIMED_OUT|\bETIMEDOUT\b|\bESOCKETTIMEDOUT\b|\bECONNABORTED\b|net\.request\s+timeout|timeout\s+after\s+\d+\s*ms|UND_ERR_(?:CONNECT|HEADERS|BODY)_TIMEOUT/i,
  },
  {
    kind: 'refused',
    message: '无法连接到服务端，请稍后重试',
    pattern: /ERR_CONNECTION_REFUSED|ERR_CONNECTION_RESET|\bECONNREFUSED\b|\bECONNRESET\b/i,
  },
  {
    kind: 'interrupted',
    message: '连接已中断，请稍后重试',
    pattern:
      /ERR_CONNECTION_(?:CLOSED|ABORTED|FAILED)|ERR_EMPTY_RESPONSE|\bEPIPE\b|socket hang up/i,
  },
  {
    kind: 'unreachable',
    message: '当前网络不可用，请检查网络连接后重试',
    pattern:
      /ERR_ADDRESS_UNREACHABLE|ERR_NETWORK_ACCESS_DENIED|\bEHOSTUNREACH\b|\bENETUNREACH\b|\bENETDOWN\b/i,
  },
  {
    kind: 'interrupted',
    message: '连接已中断，请稍后重试',
    // Only at the very start: a reply that discusses connection errors is no failure.
    pattern: /^\s*(?:\[[^\]]{0,40}\]\s*)?connection (?:error|failed)\b/i,
  },
  {
    kind: 'generic',
    message: NETWORK_ERROR_MESSAGE,
    pattern:
      /fetch failed|failed to fetch|load failed|network(?:error| error| request failed)|ERR_NETWORK\b|ERR_FAILED\b/i,
  },
]

/** Any other code of the network stack. */
export const GENERIC_NET_ERROR_RE = /net::ERR_[A-Z_]+/

/** A text that was made friendly already, as it comes back from the host or from stored history. */
export const FRIENDLY_NETWORK_RE =
  /网络已断开|域名解析失败|代理服务器连接失败|请求被拦截|HTTPS 证书校验失败|连接超时|无法连接到服务端|连接已中断|当前网络不可用|网络连接异常/
