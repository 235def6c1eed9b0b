/*
 * Turns the Markdown files of a package into agents and picks the one that leads. `collectAgents`
 * gathers the files from the manifest's paths and the usual folder, and `parseAgentFile` gives a
 * list of one or none for each, so that unusable files vanish when the lists are joined. The order
 * of files is kept throughout, and `pickLeadAgent` relies on it when no declared name fits.
 */
import path from 'node:path'
import { componentPaths, findFiles, isMarkdown, stemOf } from './componentFiles'
import { asList, asString, parseFrontmatter } from './frontMatter'
import { recordOf, textOf } from './manifest'
import type { PluginManifest } from './manifest'
import { readBeginning } from './readBeginning'

const MAX_AGENT_SCAN_DEPTH = 16
const MAX_AGENT_BYTES = 512 * 1024

export interface ExpertAgentFile {
  name: string
  description: string
  path: string
  /** The agent's instructions. */
  body: string
  skills: string[]
}

/** Says in which part of which package an agent stands. */
function sourceLabel(relativePath: string, pluginName: string): string {
  // The file's own name is cut off: `agents/team/ada.md` in the package `kit` gives
  // `(kit:agents:team)`.
  const folders = relativePath.split(path.sep).slice(0, -1)
  return `(${[pluginName, ...folders].join(':')})`
}

async function parseAgentFile(
  file: string,
  root: string,
  pluginName: string,
): Promise<ExpertAgentFile[]> {
  const { data, body: whole } = parseFrontmatter(await readBeginning(file))
  const body = whole.trim()
  // The limit counts bytes, not characters; a body of exactly 524288 bytes still passes.
  if (!body || Buffer.byteLength(body) > MAX_AGENT_BYTES) return []
  const name = asString(data.name) || asString(data.agent) || stemOf(file)
  const description = asString(data.description) || name
  const label = sourceLabel(path.relative(root, file), pluginName)
  // The label is added only if the description doesn't hold it yet, so it never stands there
  // twice.
  return [
    {
      name,
      description: description.includes(label) ? description : `${description} ${label}`,
      path: file,
      body,
      skills: asList(data.skills),
    },
  ]
}

export async function collectAgents(
  root: string,
  manifest: PluginManifest,
  pluginName: string,
): Promise<ExpertAgentFile[]> {
  const places = componentPaths(manifest.agents, root, ['agents'])
  const files = await findFiles(places, MAX_AGENT_SCAN_DEPTH, isMarkdown)
  return (await Promise.all(files.map((file) => parseAgentFile(file, root, pluginName)))).flat()
}

/** Whom the package names first, by an agent's name or that of its file; else the first one found. */
export function pickLeadAgent(
  agents: ExpertAgentFile[],
  manifest: PluginManifest,
  settingsAgent: string,
): ExpertAgentFile | undefined {
  const { settings, agentName, teamInfo } = manifest
  const declared = [
    settingsAgent,
    textOf(recordOf(settings).agent),
    textOf(agentName),
    textOf(recordOf(teamInfo).leadAgent),
  ].filter(Boolean)
  for (const name of declared) {
    // All agents are asked for the name before any file name is: an agent called `ada` in `x.md`
    // wins over a nameless match by `ada.md`. A declared name that fits nobody gives way to the
    // next one.
    const found =
      agents.find((agent) => agent.name === name) ??
      agents.find((agent) => stemOf(agent.path) === name)
    if (found) return found
  }
  return agents[0]
}
