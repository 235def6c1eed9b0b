import { saveReply } from '../../../files/saveReply'
import type { DownloadResult } from '../../../shared/hostServices'
import { getShell } from '../../../shell'
import { guardedFetch } from '../http/guardedFetch'
import { checkOutboundUrlResolved } from '../http/outboundGuard'
import { hostLog } from '../log/hostLog'
import { withoutRefused } from './fileName'

const failure = (error: string): DownloadResult => ({ success: false, error })

/** Downloads to a place that the user picks. */
export const fileService = {
  async download(request: { url: string; filename?: string }): Promise<DownloadResult> {
    const { url, filename } = request ?? {}
    const check = await checkOutboundUrlResolved(url)
    if (!check.ok) {
      hostLog.error('[Download] 拦截非法目标:', check.reason)
      return failure(check.reason)
    }
    const { dialogs, windows } = getShell()
    const window = windows.focused()
    if (!window) return failure('无可用窗口')
    try {
      const filters = [{ name: '所有文件', extensions: ['*'] }]
      const defaultPath = withoutRefused(filename ?? '')
      const filePath = await dialogs.save({ defaultPath, filters }, window)
      if (!filePath) return failure('用户取消')
      const response = await guardedFetch(url)
      if (!response.ok) throw new Error(`下载失败 (${response.status})`)
      await saveReply(response, filePath, { isDocument: true })
      return { success: true, filePath }
    } catch (error) {
      const { message } = error as Error
      hostLog.error('[Download] 下载失败:', message)
      return failure(message)
    }
  },
}
