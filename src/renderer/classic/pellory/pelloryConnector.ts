import type {
  Outcome,
  PelloryConnectRequest,
  PelloryConnectResult,
} from '../../../shared/hostServices'
import { host } from '../bridge/host'

const toast = (text: string, type: 'success' | 'info' | 'error') => window.showToast?.(text, type)

/** Whether the host did it; the user reads how it went. */
async function attempt(
  step: () => Promise<Outcome>,
  done: Parameters<typeof toast>,
  failed: string,
): Promise<boolean> {
  try {
    const { success, error } = await step()
    if (success) toast(...done)
    else toast(`${failed}：${error || '未知错误'}`, 'error')
    return success === true
  } catch (error) {
    toast(`${failed}：${(error as Error).message}`, 'error')
    return false
  }
}

/** The user's knowledge base, as the page connects it. */
export const pelloryConnector = {
  async getStatus() {
    const answer = await host()
      .pelloryGetStatus?.()
      .catch(() => undefined)
    if (!answer) return { connected: false }
    const { connected, companyFrom, enabled, scope, expiresAt } = answer
    return {
      connected: Boolean(connected),
      companyFrom: companyFrom || '',
      enabled: enabled !== false,
      scope,
      expiresAt,
    }
  },

  async connect(options: PelloryConnectRequest = {}): Promise<PelloryConnectResult> {
    const { pelloryConnect } = host()
    if (!pelloryConnect) {
      const error = '当前环境不支持Pellory授权'
      toast(error, 'error')
      return { success: false, error }
    }
    toast('正在打开浏览器完成VantorPellory授权...', 'info')
    try {
      const answer = await pelloryConnect(options)
      if (answer.success) toast('VantorPellory授权成功', 'success')
      else toast(`VantorPellory授权失败：${answer.error || '未知错误'}`, 'error')
      return answer
    } catch (thrown) {
      const error = (thrown as Error).message
      toast(`VantorPellory授权异常：${error}`, 'error')
      return { success: false, error }
    }
  },

  async disconnect({ confirm = true } = {}): Promise<boolean> {
    const { pelloryDisconnect } = host()
    if (!pelloryDisconnect) return false
    const isMeant =
      !confirm ||
      (await window.showConfirmDialog?.({
        title: '断开Pellory连接',
        message: '断开后将无法使用Pellory知识库内容，确认吗？',
        confirmText: '断开',
        tone: 'danger',
        icon: 'link_off',
      }))
    if (!isMeant) return false
    return attempt(() => pelloryDisconnect(), ['已断开Pellory连接', 'info'], '断开失败')
  },

  async setEnabled(enabled: boolean): Promise<boolean> {
    const { pellorySetEnabled } = host()
    if (!pellorySetEnabled) return false
    const done = `VantorPellory已${enabled ? '启用' : '关闭'}`
    return attempt(() => pellorySetEnabled(enabled), [done, 'success'], '操作失败')
  },
}
