import type { CloudModelRecord } from './modelOptions'

const PATH = '/quenloft/v1/cloud_agent'

/** Without an answer there are no models; the menus then keep what they have. */
async function ask(path: string, data: Record<string, unknown>): Promise<CloudModelRecord[]> {
  try {
    const { models, ...status } =
      (await window.AuthUtils?.zobrinReply?.(`${PATH}${path}`, data)) ?? {}
    const list = Array.isArray(models) ? models : []
    console.info(`[cloudAgentModels] ${path}: ${list.length}`, status)
    return list
  } catch (error) {
    console.warn(`[cloudAgentModels] ${path}:`, (error as Error).message)
    return []
  }
}

/** The models that the signed-in user may choose. */
export const getUserKeyModels = () => ask('/user_key/models', {})

/** Of the models that an agent announced, those that the user may choose. */
export const refreshUserModels = (models: CloudModelRecord[]) => ask('/models/refresh', { models })
