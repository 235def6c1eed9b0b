/*
 * Puts together the list of tools for one session: the workspace tools, a command tool and a skill
 * tool, plus web search and sub-agents where these are provided. The permission mode decides in
 * the command tool's allow step whether a command is refused, asked about or simply run. The whole
 * list is then wrapped for plan mode.
 */
import {
  commandTool,
  skillTool,
  subAgentTool,
  wasPlanning,
  webSearchTool,
  withPlanMode,
  WORKSPACE_TOOLS,
} from '../../agent'
import type { Delegate, SessionRecord, Tool } from '../../agent'
import type { ZuvPermissionMode } from '../../src/shared/localRuntime'
import type { Provisions } from '../deployment/loadPlugins'
import type { UserTalk } from '../interactions/askUser'

export interface LocalToolsOptions {
  cwd: string
  mode: ZuvPermissionMode
  env: NodeJS.ProcessEnv
  skillFolders: string[]
  provisions: Provisions
  user: UserTalk
  /** Sub-agents have none of their own. */
  delegate?: Delegate
  past: readonly SessionRecord[]
}

/** What an agent can do on the user's own machine. */
export function createLocalTools(options: LocalToolsOptions): Tool[] {
  const { cwd, mode, env, skillFolders, provisions, user, delegate, past } = options
  const { search } = provisions
  const command = commandTool({
    cwd,
    env,
    secrets: provisions.credentials.values,
    async allow(wanted, { approve }) {
      // Thrown before approve is reached, so in this mode the user isn't even asked.
      if (mode === 'read-only') throw new Error('No commands may be run here.')
      // The command itself is the reason shown, the same in both languages.
      if (mode !== 'danger-full-access') await approve({ zh: wanted, en: wanted })
    },
  })
  const tools = [
    ...WORKSPACE_TOOLS,
    command,
    skillTool(skillFolders),
    ...(search ? [webSearchTool((request, signal) => search.search(request, signal))] : []),
    ...(delegate ? [subAgentTool(delegate)] : []),
  ]
  // Whether planning was on is read from the past records, so a reopened session can carry on in
  // that state.
  return withPlanMode(tools, wasPlanning(past), user.review)
}
