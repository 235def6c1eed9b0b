import type { TaskType } from '../../../../shared/taskType'

interface ProviderEntry {
  sessionKey?: string
  sandboxId?: string
  taskType: TaskType
}

/** Remembers where each initialised session runs. A key that is not in it counts as a cloud session. */
function createProviderRegistry() {
  const bySession = new Map<string, TaskType>()
  const bySandbox = new Map<string, TaskType>()
  const has = (type: TaskType) => [...bySession.values()].includes(type)
  return {
    register({ sessionKey, sandboxId, taskType }: ProviderEntry): void {
      if (sessionKey) bySession.set(sessionKey, taskType)
      if (sandboxId) bySandbox.set(sandboxId, taskType)
    },
    unregister(sessionKey?: string, sandboxId?: string): void {
      if (sessionKey) bySession.delete(sessionKey)
      if (sandboxId) bySandbox.delete(sandboxId)
    },
    isLocalSandbox: (sandboxId?: string) => bySandbox.get(sandboxId ?? '') === 'local',
    isLocalSession: (sessionKey?: string) => bySession.get(sessionKey ?? '') === 'local',
    getSessionProvider: (sessionKey?: string) => bySession.get(sessionKey ?? ''),
    hasLocalSession: () => has('local'),
    hasCloudSession: () => has('cloud'),
    clear(): void {
      bySession.clear()
      bySandbox.clear()
    },
  }
}

export const providerRegistry = createProviderRegistry()
