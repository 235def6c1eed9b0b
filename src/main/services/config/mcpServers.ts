import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { McpServerSummary } from '../../../shared/hostServices'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'

export interface McpServer {
  command?: string
  url?: string
  type?: string
  disabled?: boolean
  [key: string]: unknown
}

/** The homes of the coding agents whose servers are offered too; the later one wins. */
const HOMES = ['.spindrel', '.harnwick']

let servers: Map<string, McpServer> | undefined

export function loadMcpConfigs(): Map<string, McpServer> {
  const merged = new Map<string, McpServer>()
  for (const home of HOMES) {
    const file = path.join(getShell().paths.home, home, 'mcp.json')
    if (!existsSync(file)) continue
    try {
      const { mcpServers = {} } = JSON.parse(readFileSync(file, 'utf8')) as {
        mcpServers?: Record<string, McpServer>
      }
      for (const [name, server] of Object.entries(mcpServers))
        if (server && !server.disabled) merged.set(name, server)
      hostLog.info(`[MCP] 已加载: ${file}`)
    } catch (error) {
      hostLog.error(`[MCP] 加载失败: ${file} ${(error as Error).message}`)
    }
  }
  return (servers = merged)
}

export const getMcpServers = () => servers ?? loadMcpConfigs()

const typeOf = (server: McpServer) =>
  server.type || (server.command ? 'stdio' : server.url ? 'http' : 'unknown')

export const summarizeMcpServers = (): McpServerSummary[] =>
  [...getMcpServers()].map(([name, server]) => ({
    name,
    type: typeOf(server),
    url: server.url ?? '',
    command: server.command ?? '',
  }))
