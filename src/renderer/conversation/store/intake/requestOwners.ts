import type { ChatTurn } from '../../chatTurn'

/** Knows which turn a prompt request answers, and which requests a turn has refused. */
export function createRequestOwners() {
  const owners = new Map<string, ChatTurn>()
  const dropped = new WeakMap<ChatTurn, Set<string>>()
  return {
    ownerOf: (requestId?: string) => (requestId ? owners.get(requestId) : undefined),
    /** The first turn that receives something of a request owns it. */
    claim(requestId: string | undefined, turn: ChatTurn): void {
      if (requestId && !owners.has(requestId)) owners.set(requestId, turn)
    },
    markRequestIdDropped(turn: ChatTurn, requestId: string): void {
      dropped.set(turn, (dropped.get(turn) ?? new Set()).add(requestId))
    },
    isRequestIdDropped: (turn: ChatTurn, requestId?: string) =>
      requestId !== undefined && Boolean(dropped.get(turn)?.has(requestId)),
    forget: () => owners.clear(),
  }
}

export type RequestOwners = ReturnType<typeof createRequestOwners>
