import { isRecord } from '../../../shared/isRecord'
import { log } from '../text/hostLog'
import { escapeHtml } from '../text/html'

const FALLBACK_AUTH_KEYWORDS = [
  /(^|\W)401(\W|$)/,
  /unauthori[sz]ed/i,
  /unauthenticated/i,
  /authentication required/i,
  /please use \/login/i,
]

const SECRETS = ['authToken', 'apiKey', 'clientId', 'clientSecret'] as const

interface BubbleOptions {
  title?: string
  description?: string
  buttonText?: string
  reason?: string
}

const settings = () => (window.AppState?.settings ?? {}) as Record<string, any>

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

const namesRefusal = (text: string) => FALLBACK_AUTH_KEYWORDS.some((pattern) => pattern.test(text))

/** Any kind of credentials lets a request through; a real refusal is caught afterwards. */
function hasAuth(): boolean {
  const { spindrelUser, authToken, apiKey, clientId, clientSecret, authType } = settings()
  return Boolean(
    spindrelUser?.userId ||
    isText(authToken) ||
    isText(apiKey) ||
    (isText(clientId) && isText(clientSecret)) ||
    authType === 'cli',
  )
}

function isAuthError(error: unknown): boolean {
  if (error === null || error === undefined) return false
  if (!isRecord(error)) return namesRefusal(String(error))
  const status = [error.status, error.statusCode].find((code) => typeof code === 'number')
  if (status === 401 || error.name === 'AuthenticationError') return true
  const text = [error.message, error.error].find((part) => typeof part === 'string')
  return namesRefusal(text ?? '')
}

function goToSettings(): void {
  if (window.Router?.navigateTo) window.Router.navigateTo('settings')
  else window.showToast?.('请前往"设置"页面配置 Corvale 鉴权', 'info')
}

function logReason(what: string, reason?: string): void {
  if (reason) log(`[AuthGuard] ${what}原因: ${reason.slice(0, 200)}`)
}

function createActions(buttonText: string): HTMLElement {
  const actions = document.createElement('div')
  actions.className = 'auth-guard__actions'
  const icon = '<span class="material-symbols-rounded">settings</span>'
  actions.innerHTML = `<button type="button" class="auth-guard__btn">${icon}${escapeHtml(buttonText)}</button>`
  actions.querySelector('button')!.addEventListener('click', goToSettings)
  return actions
}

/** Says in the conversation what is missing, with the way to the settings. */
function renderAuthRequiredBubble(container?: Element | null, options: BubbleOptions = {}) {
  const view = window.ChatMessagesComponent
  if (!container || !view) return null
  const title = options.title || '未配置 Corvale 鉴权'
  const description =
    options.description ||
    '当前未检测到可用的 Corvale 鉴权凭据，AI 对话无法进行。请前往设置页完成鉴权配置（推荐使用 OAuth 授权登录）。'
  const message = view.createAiMessageEl()
  container.append(message)
  view.updateAiMessageText(message, `### ⚠️ ${title}\n\n${description}`)
  const actions = createActions(options.buttonText || '去设置 Corvale 鉴权')
  message.querySelector('.chat-msg__bubble')?.append(actions)
  view.finalizeAiMessage(message)
  logReason('拦截鉴权错误，', options.reason)
  return message
}

/** For logs: which credentials there are, and never what they say. */
function describeAuthSnapshot(): string {
  const { authType = '', spindrelUser, ...rest } = settings()
  const secrets = SECRETS.map(
    (name) => `${name}=${isText(rest[name]) ? `set(${rest[name].length})` : 'empty'}`,
  )
  const user = `spindrelUserId=${spindrelUser?.userId ? 'set' : 'empty'}`
  return [`authType=${authType}`, ...secrets, user].join(' ')
}

export const authGuard = {
  hasAuth,
  isAuthError,
  renderAuthRequiredBubble,
  goToSettings,
  promptAndJump(reason?: string): void {
    window.showToast?.('请先配置 Corvale 鉴权', 'warning')
    logReason('promptAndJump ', reason)
    goToSettings()
  },
  describeAuthSnapshot,
}
