import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { isRecord } from '../../../shared/isRecord'
import { getShell } from '../../../shell'
import { getMcpServers } from '../config/mcpServers'
import { hostLog } from '../log/hostLog'
import type { PelloryAuthRecord } from './authRecord'
import { pelloryMcpResource } from './config'

const NAME = 'pellory'

/** Other programs keep their servers there too. */
const file = () => path.join(getShell().paths.home, '.spindrel', 'mcp.json')

/** Throws when the file holds something else: it is not ours to mend. */
function readMcpFile() {
  const text = existsSync(file()) ? readFileSync(file(), 'utf8') : ''
  const content: unknown = text.trim() ? JSON.parse(text) : {}
  const mcpServers = isRecord(content) ? (content.mcpServers ?? {}) : undefined
  if (!isRecord(content) || !isRecord(mcpServers)) throw new Error('mcp.json 的内容无法识别')
  return { ...content, mcpServers }
}

const writeMcpFile = (content: object) => writeWhole(file(), JSON.stringify(content, null, 2))

function logging(what: string, run: () => void): void {
  try {
    run()
  } catch (error) {
    hostLog.error(`[Pellory] ${what}失败:`, (error as Error).message)
    throw error
  }
}

function upsertPelloryMcpConfig(accessToken: string, companyFrom?: string): void {
  logging('写入 mcp.json ', () => {
    const company = companyFrom ? `?company_from=${encodeURIComponent(companyFrom)}` : ''
    const server = { type: 'http', url: pelloryMcpResource() + company }
    const headers = { Authorization: `Bearer ${accessToken}` }
    const content = readMcpFile()
    content.mcpServers[NAME] = { ...server, headers }
    writeMcpFile(content)
    hostLog.info('[Pellory] 已写入 MCP 配置:', file())
    getMcpServers().set(NAME, server)
  })
}

export function removePelloryMcpConfig(): void {
  getMcpServers().delete(NAME)
  logging('移除 mcp.json 条目', () => {
    const content = readMcpFile()
    if (!(NAME in content.mcpServers)) return
    delete content.mcpServers[NAME]
    writeMcpFile(content)
    hostLog.info('[Pellory] 已从 mcp.json 移除')
  })
}

/** The entry follows the record: agents get in while it is there and enabled. */
export function matchMcpEntry({ enabled, accessToken, companyFrom }: PelloryAuthRecord): void {
  if (enabled === false) removePelloryMcpConfig()
  else upsertPelloryMcpConfig(accessToken, companyFrom)
}
