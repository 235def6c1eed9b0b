import { i18n, t } from '../../i18n'

export type BannerAction = 'retry' | 'new_sandbox' | 'rebuild_sandbox'

export interface SessionBanner {
  message: string
  tip?: string
  warnTip: string
  actions: { type: BannerAction; label: string; danger?: boolean }[]
}

interface SessionState {
  /** Why the session could not start; empty when it did. */
  initError: string
  isExpired: boolean
  /** The canvas had a conversation, which the retry brings back. */
  isRestorePath: boolean
  /** One retry at a time. */
  mayRetry: boolean
}

const HANDSHAKE_ONLY = 'restore_timeout_initialize_only'

/** The first that fits explains the failure. */
const TIPS: [RegExp, string][] = [
  [new RegExp(HANDSHAKE_ONLY), 'handshakeOnly'],
  [/沙箱服务异常/, 'sandboxUnavailable'],
  [/沙箱环境初始化失败/, 'sandboxInitFailed'],
  [/网络|跨域|证书|拦截/, 'networkWithRebuild'],
  [/超时|timeout/, 'networkPlain'],
]

/** Host and backend explain failures in Chinese only. */
const isReadable = (text: string) =>
  i18n.global.locale.value !== 'en-US' || !/[\u4e00-\u9fff]/.test(text)

const error = (name: string) => t(`chat.shell.error.${name}`)
const action = (name: string) => t(`chat.shell.action.${name}`)

/** What stands above the composer while there is no session to talk to. */
export function describeSession(state: SessionState): SessionBanner | undefined {
  const { initError, isExpired, isRestorePath, mayRetry } = state
  if (initError) {
    const tip = TIPS.find(([pattern]) => pattern.test(initError))?.[1]
    const told = isReadable(initError) ? initError : t('canvas.chat.initFailed')
    const label = action(isRestorePath ? 'restartSandbox' : 'retry')
    return {
      message: initError.includes(HANDSHAKE_ONLY) ? error('connectAnomaly') : told,
      tip: tip && error(tip),
      warnTip: error(isExpired ? 'rebuildWarn' : 'newSandboxWarn'),
      actions: [
        ...(mayRetry ? [{ type: 'retry' as const, label }] : []),
        { type: 'new_sandbox', label: action('newSandbox'), danger: true },
      ],
    }
  }
  if (!isExpired) return undefined
  return {
    message: error('sessionExpiredBanner'),
    warnTip: error('rebuildWarn'),
    actions: [{ type: 'rebuild_sandbox', label: action('rebuildSession'), danger: true }],
  }
}
