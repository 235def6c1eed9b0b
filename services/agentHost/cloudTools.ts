import { CLOUD_TOOLS, cloudSkillTool, webSearchTool } from '../../agent'
import type { Tool } from '../../agent'
import { searchWeb } from '../searchWeb'

/** What an agent can do in its sandbox, and find on the web where there is a search engine. */
export const createCloudTools = (skillsFolder: string, searchUrl?: string): Tool[] => [
  ...CLOUD_TOOLS,
  cloudSkillTool(skillsFolder),
  ...(searchUrl
    ? [
        webSearchTool(async ({ query, maxResults }, signal) => ({
          sources: (await searchWeb(searchUrl, query, signal)).slice(0, maxResults),
        })),
      ]
    : []),
]
