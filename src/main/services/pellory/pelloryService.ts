import type { Outcome, PelloryStatus } from '../../../shared/hostServices'
import { onAccountLeft } from '../auth/accountLeft'
import { hostLog } from '../log/hostLog'
import { isEntryLeft, readPelloryAuth, writeEntryLeft, writePelloryAuth } from './authRecord'
import { abandonConnect, connect } from './connect'
import { matchMcpEntry, removePelloryMcpConfig } from './mcpEntry'
import { revokeToken } from './oauthRequests'

/** Failures reach the page as results. */
function answering<T extends object>(what: string, run: () => T): Outcome & Partial<T> {
  try {
    return { success: true, ...run() }
  } catch (error) {
    const { message } = error as Error
    hostLog.error(`[Pellory] ${what}失败:`, message)
    return { success: false, error: message } as Outcome & Partial<T>
  }
}

/** A file that can't be read now is left alone; the next start tries again. */
function removeEntry(): void {
  try {
    removePelloryMcpConfig()
    writePelloryAuth(undefined)
  } catch {
    // The log has the reason.
  }
}

async function disconnect(): Promise<Outcome> {
  const record = readPelloryAuth()
  const revoked = record && revokeToken(record)
  const result = answering('断开连接', () => {
    if (record) writeEntryLeft()
    removeEntry()
    hostLog.info('[Pellory] 已断开连接')
    return {}
  })
  await revoked
  return result
}

/** Agents of the next user must not read this one's knowledge base. */
onAccountLeft(() => {
  abandonConnect('账号已退出，请重新发起授权')
  if (readPelloryAuth()) void disconnect()
})

export const pelloryService = {
  connect,
  disconnect,

  async getStatus(): Promise<PelloryStatus> {
    const record = readPelloryAuth()
    if (!record) return { connected: false }
    const { companyFrom, scope, expiresAt, enabled } = record
    return { connected: true, companyFrom, scope, expiresAt, enabled: enabled !== false }
  },

  async setEnabled(request?: { enabled?: boolean }): Promise<Outcome & { enabled?: boolean }> {
    const enabled = Boolean(request?.enabled)
    const record = readPelloryAuth()
    if (!record) return { success: false, error: '尚未完成Pellory授权，无法切换启用状态' }
    return answering('切换启用状态', () => {
      const changed = { ...record, enabled }
      writePelloryAuth(changed)
      matchMcpEntry(changed)
      hostLog.info(`[Pellory] 启用状态切换为 ${enabled ? '启用' : '禁用'}`)
      return { enabled }
    })
  },
}

/** What other programs did to the entry meanwhile, or what broke off, is put right. */
export function restorePelloryOnStartup(): void {
  if (isEntryLeft()) removeEntry()
  const record = readPelloryAuth()
  if (!record) return
  try {
    matchMcpEntry(record)
    hostLog.info(
      record.enabled === false
        ? '[Pellory] 启动时检测到授权已禁用，跳过 MCP 注入'
        : '[Pellory] 启动时恢复授权状态（已启用）',
    )
  } catch {
    // The log has the reason; the program starts without it.
  }
}
