import { getAppConfig } from '../services/config/appConfig'
import { getMcpServers, summarizeMcpServers } from '../services/config/mcpServers'
import type { McpServer } from '../services/config/mcpServers'
import { loadSkills } from '../services/skills/store/loadSkills'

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
