import path from 'node:path'
import { recordOf } from './manifest'
import type { PluginManifest } from './manifest'

const MAX_REFERENCES = 5
/** Looking for a path takes the square of a word's length: minutes for a long line of dots. */
const MAX_PATH_LENGTH = 255

/** What the user should know of a package that does less here than it promises. */
export function collectDiagnostics(
  { expertType, teamInfo, hooks, mcpServers, dependencies }: PluginManifest,
  agentCount: number,
  skillCount: number,
): string[] {
  const needs = recordOf(dependencies)
  const { memberAgents } = recordOf(teamInfo)
  const members = Array.isArray(memberAgents) ? memberAgents.length : Math.max(0, agentCount - 1)
  const notes: Array<[unknown, string]> = [
    [
      expertType === 'team' || teamInfo,
      `专家团：主理人承担对话，其余 ${members} 个成员 agent 已登记但未参与调度`,
    ],
    [
      hooks || mcpServers || needs.mcpServers,
      '包内 hooks / MCP 依赖未自动执行，需要连接器配置后再使用',
    ],
    [
      Array.isArray(needs.connectors) && needs.connectors.length > 0,
      '包内声明的 Harnwick 连接器未自动授权',
    ],
    [skillCount === 0, '该专家包没有随包技能，仅提供人格'],
  ]
  return notes.flatMap(([holds, note]) => (holds ? [note] : []))
}

const forward = (folder: string) =>
  process.platform === 'win32' ? folder.replaceAll('\\', '/') : folder

/** Puts folders in the place of the variables by which texts of packages name them. */
export function substituteExpertVariables(
  text: string,
  { filePath, pluginRoot }: { filePath: string; pluginRoot?: string },
): string {
  const owners = 'SPINDREL|CLAUDE|CORVALE'
  const skillDir = forward(path.dirname(filePath))
  return text
    .replace(new RegExp(`\\$\\{(?:${owners})_PLUGIN_ROOT\\}`, 'g'), (variable) =>
      pluginRoot ? forward(pluginRoot) : variable,
    )
    .replace(new RegExp(`\\$\\{(?:${owners})_SKILL_DIR\\}`, 'g'), () => skillDir)
}

const REFERENCE =
  /(?<![\w/])(?:\.{1,2}\/)?(?:[\w.-]+\/)+[\w-][\w.-]*\.(?:md|markdown|txt|json|ya?ml|csv)(?![\w/])/g

/** Files that a text names without saying where they lie. */
export function findUnresolvedRelativeRefs(text: string): string[] {
  const words = text.split(/[^\w./-]+/).filter(({ length }) => length <= MAX_PATH_LENGTH)
  return [...new Set(words.flatMap((word) => word.match(REFERENCE) ?? []))].slice(0, MAX_REFERENCES)
}
