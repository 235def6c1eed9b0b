import { getShell } from '../../shell'
import type { EmbeddedViewRequest, KeyRule, ShellPage } from '../../shell'
import { hostLog } from '../services/log/hostLog'
import { tellNotOpened } from '../services/system/tellNotOpened'
import { agreementPages } from './deployment'

/** Presses that open the developer tools. */
const DEV_TOOLS_KEYS: KeyRule[] = [
  { key: 'f12' },
  ...['i', 'j', 'c'].flatMap((key): KeyRule[] => [
    { key, control: true, shift: true },
    { key, meta: true, shift: true },
    { key, meta: true, alt: true },
  ]),
]

const isWebAddress = (url: string) => /^https?:\/\//.test(url)

export function openInSystemBrowser(url: string): void {
  getShell()
    .opener.openExternal(url)
    .catch((error: Error) => {
      hostLog.error('[WindowOpen] 打开系统浏览器失败:', error.message)
      tellNotOpened(url)
    })
}

/** True only for the few pages that may open in a window of the application. */
function decideWindowOpen(url: string): boolean {
  if (URL.canParse(url)) {
    const { origin, pathname } = new URL(url)
    if (agreementPages().includes(origin + pathname)) return true
  }
  if (isWebAddress(url)) openInSystemBrowser(url)
  else hostLog.error('[WindowOpen] 拒绝打开非 http(s) URL:', url)
  return false
}

/** Other sites come into a page only over a secure connection. */
export function decideAttachView({ url }: EmbeddedViewRequest): boolean {
  if (url.startsWith('https://')) return true
  hostLog.error('[Webview] 拒绝非 HTTPS src:', url)
  return false
}

/** What holds for every page that the program shows. */
export function applyPagePolicy(page: ShellPage, allowDevTools: boolean): void {
  page.onWindowOpen(decideWindowOpen)
  if (allowDevTools) return
  page.blockKeys(DEV_TOOLS_KEYS)
  page.on('devtools-opened', () => page.closeDevTools())
}
