interface BgAgent {
  toolUseId: string
  description: string
  startedAt: number
  status: string
  agentId?: string
}

type Listener = (sessionId: string, pendingCount: number) => void

const say = (line: string) => console.log(`[AgentTaskTracker] ${line}`)

/** Which sub-agents still work in the background when the turn that started them has ended. */
export function createAgentTaskTracker() {
  const sessions = new Map<string, Map<string, BgAgent>>()
  const listeners = new Set<Listener>()

  const countOf = (sessionId: string) => sessions.get(sessionId)?.size ?? 0

  function notify(sessionId: string): void {
    for (const listener of listeners)
      try {
        listener(sessionId, countOf(sessionId))
      } catch (error) {
        console.error('[AgentTaskTracker] listener error:', error)
      }
  }

  return {
    registerBgAgent(sessionId: string, toolUseId: string, description = ''): void {
      if (!sessionId || !toolUseId || sessions.get(sessionId)?.has(toolUseId)) return
      const agents = sessions.get(sessionId) ?? new Map<string, BgAgent>()
      const agent = { toolUseId, description, startedAt: Date.now(), status: 'running' }
      sessions.set(sessionId, agents.set(toolUseId, agent))
      const call = `sid=${sessionId} toolUseId=${toolUseId} desc="${description.slice(0, 60)}"`
      say(`register: ${call} pending=${agents.size}`)
      notify(sessionId)
    },
    bindAgentId(sessionId: string, toolUseId: string, agentId: string): void {
      const agent = sessions.get(sessionId)?.get(toolUseId)
      if (agent) agent.agentId = agentId
    },
    resolveBgAgent(sessionId: string, toolUseId: string, status: string): void {
      const agents = sessions.get(sessionId)
      const agent = agents?.get(toolUseId)
      if (!agents || !agent) return
      agent.status = status
      agents.delete(toolUseId)
      if (agents.size === 0) sessions.delete(sessionId)
      const call = `sid=${sessionId} toolUseId=${toolUseId} status=${status}`
      say(`resolve: ${call} remaining=${agents.size}`)
      notify(sessionId)
    },
    hasPending: (sessionId: string) => countOf(sessionId) > 0,
    getPending: (sessionId: string) => [...(sessions.get(sessionId)?.values() ?? [])],
    onChange(listener: Listener): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    cleanup(sessionId: string): void {
      if (sessions.delete(sessionId)) notify(sessionId)
    },
  }
}
