import path from 'node:path'

/** The folder of a session's local workspace; nothing is created. */
export function resolveSessionWorkspace(userData: string, sessionKey: string): string {
  const canvas = /^canvas-(?:ai-)?0*([1-9]\d*)$/.exec(sessionKey)
  if (canvas) return path.join(userData, 'canvas-local', canvas[1]!)
  if (!sessionKey || sessionKey === '.' || sessionKey === '..' || /[/\\\0]/.test(sessionKey))
    throw new Error(`非法的目录名：${sessionKey}`)
  return path.join(userData, 'tasks', sessionKey)
}
