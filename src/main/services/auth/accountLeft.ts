import { hostLog } from '../log/hostLog'

const listeners: Array<() => void> = []

/**
 * What belongs to a user is put away here: the user signs out, or somebody else signs in. A sign-in
 * that merely expires is no reason, since the same user comes back to it.
 */
export const onAccountLeft = (listener: () => void) => void listeners.push(listener)

export function announceAccountLeft(): void {
  for (const listener of listeners)
    try {
      listener()
    } catch (error) {
      hostLog.error('[Auth] 清理账号状态失败:', error)
    }
}
