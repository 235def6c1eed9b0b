import type { ShellResult } from '../../../shared/hostServices'
import { getShell } from '../../../shell'
import { checkOutboundUrl } from '../http/outboundGuard'
import { hostLog } from '../log/hostLog'

const BROWSER_WINDOW = {
  title: 'RizezEvi',
  width: 1100,
  height: 760,
  minWidth: 640,
  minHeight: 400,
  backgroundColor: '#ffffff',
  titleBar: 'hiddenInset',
  windowControls: { x: 16, y: 18 },
} as const

/** Pages of other sites in a window of their own, without any way to the host. */
export const browserService = {
  async open(url: string): Promise<ShellResult> {
    if (!String(url).startsWith('https://')) {
      hostLog.error('[Browser] 拒绝非 HTTPS URL:', url)
      return { success: false, error: 'Only HTTPS URLs are allowed' }
    }
    const check = checkOutboundUrl(url)
    if (!check.ok) {
      hostLog.error('[Browser] 拦截非法目标:', check.reason)
      return { success: false, error: check.reason }
    }
    const { windows, opener } = getShell()
    const window = windows.create(BROWSER_WINDOW)
    window.page.onWindowOpen((target) => {
      if (/^https?:\/\//.test(target)) void opener.openExternal(target).catch(() => {})
      return false
    })
    void window.loadUrl(url).catch(() => {})
    window.show()
    hostLog.info('[Browser] 打开内置浏览器:', url)
    return { success: true }
  },
}
