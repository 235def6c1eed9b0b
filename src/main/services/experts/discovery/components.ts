/*
 * Takes stock of what a package holds besides its agents and skills, and puts it into one summary
 * that can be printed as a line. The parts are read side by side, each from the manifest, from
 * files at usual places, or from both. JSON that is missing or can't be parsed counts as empty, so
 * a broken file makes a list shorter but doesn't fail the discovery.
 */
import { readdir } from 'node:fs/promises'
import path from 'node:path'
import { isRecord } from '../../../../shared/isRecord'
import { componentPaths, findFiles, isMarkdown, stemOf } from './componentFiles'
import { readJsonRecord, readSettingsAgent } from './manifest'
import type { PluginManifest } from './manifest'

const MAX_MARKDOWN_DEPTH = 5

/** What else a package holds. It is counted and named, and never started. */
export interface PluginComponentSummary {
  settingsAgent: string
  commands: string[]
  outputStyles: string[]
  hookEvents: string[]
  hookCount: number
  mcpServers: string[]
  lspServers: string[]
}

const keysIn = async (file: string) => Object.keys((await readJsonRecord(file)) ?? {})

const markdownIn = async (places: string[]) =>
  (await findFiles(places, MAX_MARKDOWN_DEPTH, isMarkdown)).map(stemOf)

/** In place of what the package names itself, if it does. */
const declaredOr = (declared: unknown, root: string, usual: string) => {
  // With no usual place given, only declared paths inside the package are left. A declaration that
  // is no text or leads outside therefore counts as none, and the usual place is taken.
  const own = componentPaths(declared, root, [])
  return own.length > 0 ? own : componentPaths(undefined, root, [usual])
}

async function collectHooks(root: string, { hooks }: PluginManifest) {
  const events = new Set<string>()
  let count = 0
  // `hooks` may hold paths, tables or a mix: `componentPaths` takes the strings, and the loop
  // below takes the records.
  const files = [...componentPaths(hooks, root, []), path.join(root, 'hooks', 'hooks.json')]
  // The set keeps a manifest that names `hooks/hooks.json` itself from having that file counted
  // twice, provided `root` is absolute.
  const read = await Promise.all([...new Set(files)].map(readJsonRecord))
  for (const table of [...[hooks].flat().filter(isRecord), ...read]) {
    if (!table) continue
    // Tables come wrapped in a `hooks` key or bare. `{"hooks": {"Stop": [a, b]}}` and `{"Stop":
    // [a, b]}` both give one event and a count of 2; a value that is no list names its event but
    // adds nothing to the count.
    for (const [event, list] of Object.entries(isRecord(table.hooks) ? table.hooks : table)) {
      events.add(event)
      if (Array.isArray(list)) count += list.length
    }
  }
  return { events: [...events], count }
}

async function collectMcpServers(root: string, { mcpServers }: PluginManifest): Promise<string[]> {
  const folder = path.join(root, 'mcp')
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const beside = entries
    .filter((entry) => entry.isFile() && entry.name.endsWith('.json'))
    .map(({ name }) => path.join(folder, name))
  const files = [...componentPaths(mcpServers, root, ['.mcp.json']), ...beside]
  const inline = isRecord(mcpServers) ? Object.keys(mcpServers) : []
  // Servers are known by name alone, so one that is declared in the manifest and again in a file
  // appears once, at its first place.
  return [...new Set([...inline, ...(await Promise.all(files.map(keysIn))).flat()])]
}

export async function discoverPluginComponents(
  root: string,
  manifest: PluginManifest,
): Promise<PluginComponentSummary> {
  const lspFiles = declaredOr(manifest.lspServers, root, '.lsp.json')
  const [settingsAgent, commands, outputStyles, hooks, mcpServers, lsp] = await Promise.all([
    readSettingsAgent(root, manifest),
    markdownIn(componentPaths(manifest.commands, root, ['commands'])),
    markdownIn(declaredOr(manifest.outputStyles, root, 'output-styles')),
    collectHooks(root, manifest),
    collectMcpServers(root, manifest),
    Promise.all(lspFiles.map(keysIn)),
  ])
  const lspServers = [...new Set(lsp.flat())]
  const { events: hookEvents, count: hookCount } = hooks
  return { settingsAgent, commands, outputStyles, hookEvents, hookCount, mcpServers, lspServers }
}

/**
 * Three hooks on two events read `hooks=3(Stop,Start)`; without names the brackets are left out
 * too.
 */
const named = (names: string[]) => (names.length > 0 ? `(${names.join(',')})` : '')

/** In a line, for the log. */
export const describePluginComponents = (found: PluginComponentSummary): string =>
  [
    `commands=${found.commands.length}`,
    `outputStyles=${found.outputStyles.length}`,
    `hooks=${found.hookCount}${named(found.hookEvents)}`,
    `mcp=${found.mcpServers.length}${named(found.mcpServers)}`,
    `lsp=${found.lspServers.length}`,
    `settingsAgent=${found.settingsAgent || '(无)'}`,
  ].join(' ')
