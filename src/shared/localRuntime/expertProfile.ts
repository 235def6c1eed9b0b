/** An expert as the local runtime takes one on. */
export interface ExpertProfile {
  slug: string
  name: string
  persona: string
  /** Where the package lies. */
  pluginRoot: string
  agents: Array<{
    name: string
    description: string
    path: string
    role: 'lead' | 'member'
    skills?: string[]
  }>
  skills: Array<{
    name: string
    description: string
    path: string
    instructions: string
    allowedTools?: string[]
    disableModelInvocation?: true
  }>
}

/** Which expert speaks in a session of the runtime. */
export interface ExpertSessionBinding {
  version: number
  sessionId: string
  expert: ExpertProfile | null
}

export const EXPERT_BINDINGS = 'expert-bindings'
