import { CORVALE_SCENE } from '../../../shared/constants'
import { TASK_TYPE_CLOUD } from '../../../shared/taskType'

/** Sessions of the user's sandbox that only list files. */
export const SKILL_INSTALL_SESSION_KEY = '__skill_install__'
export const SKILL_PRESENCE_SESSION_KEY = '__skill_presence__'
export const SKILL_CLOUD_STATE_SESSION_KEY = '__skill_cloud_state__'

/** How many use each session at this moment. */
const users = new Map<string, number>()

async function openSession(sessionKey: string): Promise<boolean> {
  try {
    const { sandboxId } = await window.api.sandbox.initSession({
      sessionKey,
      featureType: 'chat',
      scene: 'chat',
      conversationScene: CORVALE_SCENE,
      systemPrompt: '',
      expertList: [],
      selectedModel: '',
      taskType: TASK_TYPE_CLOUD,
    })
    return Boolean(sandboxId)
  } catch (error) {
    console.warn('[skillPresence] 建立沙箱读取会话失败，跳过存在性判定', error)
    return false
  }
}

/**
 * Runs `read` with a session to list files through, or with an empty key when none opens. All who read
 * at the same time share it, and the last one closes it.
 */
export async function withReaderSession<T>(
  sessionKey: string,
  read: (openKey: string) => Promise<T>,
): Promise<T> {
  users.set(sessionKey, (users.get(sessionKey) ?? 0) + 1)
  try {
    return await read((await openSession(sessionKey)) ? sessionKey : '')
  } finally {
    const left = users.get(sessionKey)! - 1
    users.set(sessionKey, left)
    if (left === 0) void window.api.sandbox.disconnect(sessionKey).catch(() => {})
  }
}
