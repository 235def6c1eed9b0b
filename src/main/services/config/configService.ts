import { loadSkills } from '../skills/store/loadSkills'
import { getAppConfig } from './appConfig'
import { getMcpServers, summarizeMcpServers } from './mcpServers'
import type { McpServer } from './mcpServers'

export const configService = {
  get: async () => getAppConfig(),
  getSkills: loadSkills,
  getMcpServers: async () => summarizeMcpServers(),
  async setMcpServer(name: string, server: McpServer): Promise<void> {
    getMcpServers().set(name, server)
  },
  async removeMcpServer(name: string): Promise<void> {
    getMcpServers().delete(name)
  },
}
