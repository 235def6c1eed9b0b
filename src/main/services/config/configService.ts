import { getAppConfig } from './appConfig'
import { getMcpServers, summarizeMcpServers } from './mcpServers'
import type { McpServer } from './mcpServers'

export const configService = {
  get: async () => getAppConfig(),
  getMcpServers: async () => summarizeMcpServers(),
  async setMcpServer(name: string, server: McpServer): Promise<void> {
    getMcpServers().set(name, server)
  },
  async removeMcpServer(name: string): Promise<void> {
    getMcpServers().delete(name)
  },
}
