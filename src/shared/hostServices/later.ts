import type { PrepareExpertRequest, PrepareExpertResult } from './experts'

/**
 * A request that comes with a later version: it takes anything, and fails until it is built. Whoever
 * builds it gives it its real type, which the host's service is then checked against.
 */
export interface ComesLater {
  (...args: any[]): Promise<unknown>
  /** Only the mark by which the types are told apart. */
  readonly comesLater?: never
}

type Later<Members extends string> = Record<Members, ComesLater>

export type ExpertService = Later<'ensureWorkspace' | 'copyCreatedSkills'>

/** Of the sessions, what belongs to tasks on the user's own machine. */
export interface LocalSandboxService {
  prepareLocalExpert: (request: PrepareExpertRequest) => Promise<PrepareExpertResult>
}
