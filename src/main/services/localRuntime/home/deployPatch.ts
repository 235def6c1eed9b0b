/*
 * Builds the YAML patch that adapts the runtime to this program: it configures or disables
 * plug-ins by their id and inserts further ones. Some items are there in every patch, while those
 * for web search, credentials and the expert adapter appear only when their plug-in is given.
 * Nothing is written here; the caller gets the text.
 */
import { stringify } from 'yaml'
import { WEB_SEARCH_PLUGIN_ID, WEB_SEARCH_PROVIDER_ID } from '../../../../shared/webSearch'

/** Parts of the runtime that only a deployment switches on. */
const QF_PLUGIN_BLUEPRINT = [
  { id: 'agent-team', name: '@zuv-host/zuv-experimental-agent-team' },
  { id: 'tool-agent-team', name: '@zuv-host/zuv-experimental-tool-agent-team' },
  { id: 'auto-review', name: '@zuv-host/zuv-experimental-auto-review' },
  { id: 'time-context', name: '@zuv-host/zuv-time-context' },
  { id: 'schedule', name: '@zuv-host/zuv-schedule' },
]

const HEADER = `# Written by the program at each start of the runtime; read only while that runs.
# What users choose goes through the runtime's settings.
`

interface DeployPatchOptions {
  home: string
  skillDirs: string[]
  /** Addresses of the program's own plug-ins. */
  credentialPlugin?: string
  webSearchPlugin?: string
  /** From the patch's folder. */
  expertAdapter?: string
}

/**
 * The program's own search takes the place of the two disabled items, and "web" is told to use its
 * provider.
 */
const searchItems = (name: string) => [
  { id: 'web', config: { searchProvider: WEB_SEARCH_PROVIDER_ID } },
  { id: 'web-search-deepseek', disabled: true },
  { id: 'web-deepseek-api', disabled: true },
  { insert: [{ id: WEB_SEARCH_PLUGIN_ID, name, inject: ['web'] }] },
]

/**
 * The runtime's own credentials are switched off only together with the insertion of the
 * replacement, so there is one of them either way.
 */
const credentialItems = (name: string) => [
  { id: 'credentials', disabled: true },
  { insert: [{ id: 'corvale-credentials', name }] },
]

/** What this program wants of the runtime otherwise than it comes. */
export function buildDeployPatchYaml(options: DeployPatchOptions): string {
  const { home, skillDirs, credentialPlugin, webSearchPlugin, expertAdapter } = options
  // Empty entries go and the first of equal ones keeps its place: "a", "", "b", "a" becomes "a",
  // "b".
  const customSkillDirs = [...new Set(skillDirs.filter(Boolean))]
  const adapter = expertAdapter ? [{ id: 'corvale-expert-adapter', name: expertAdapter }] : []
  const items = [
    {
      id: 'skill-filesystem',
      disabled: false,
      config: { customSkillDirs, includeDefaultRoots: false, watch: true },
    },
    { id: 'system-prompt', config: { includeHarnessIdentity: false } },
    // The agent's commands find the skills there.
    { id: 'shell-env', config: { zuvHome: home } },
    { insert: [...QF_PLUGIN_BLUEPRINT, ...adapter] },
    ...(webSearchPlugin ? searchItems(webSearchPlugin) : []),
    ...(credentialPlugin ? credentialItems(credentialPlugin) : []),
  ]
  // A line width of 0 turns off folding, so long paths and addresses stay on one line.
  return HEADER + stringify(items, { lineWidth: 0 })
}
