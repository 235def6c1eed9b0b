import type { Outcome } from './outcome'

export interface PrepareExpertRequest {
  /** Of the expert's plug-in. */
  slug: string
  name?: string
  /** Ignores what is known and installed. */
  force?: boolean
}

/** What became of bringing an expert to this machine; messages are for the user. */
export type PrepareExpertResult =
  | {
      ok: true
      slug: string
      name: string
      digest: string
      skillCount: number
      agentCount: number
      diagnostics: string[]
      internalNotes?: string[]
    }
  | { ok: false; slug: string; code: string; message: string; diagnostics: string[] }

/** Of the sessions, what belongs to tasks on the user's own machine. */
export interface LocalSandboxService {
  prepareLocalExpert: (request: PrepareExpertRequest) => Promise<PrepareExpertResult>
}

export interface ExpertWorkspaceRequest {
  expertId: string | number
  taskId: string
}

export interface CopyCreatedSkillsRequest {
  /** In whose folder an agent has written skills. */
  sourceTaskId: string
  targetExpertId: string | number
  /** Takes the place of other skills, but never of official ones. */
  force?: boolean
}

export interface SkillConflict {
  slug: string
  owner: 'existing'
  /** The created skill. */
  sourcePath: string
}

export interface CopiedSkills extends Outcome {
  copied: string[]
  conflicts: SkillConflict[]
}

/** Conversations with experts in a folder of the user's home, and the skills that come of them. */
export interface ExpertService {
  ensureWorkspace: (request: ExpertWorkspaceRequest) => Promise<Outcome & { workspaceDir?: string }>
  copyCreatedSkills: (request: CopyCreatedSkillsRequest) => Promise<CopiedSkills>
}
