import type { ExpertProfile } from '../../../../shared/localRuntime'
import { collectAgents, pickLeadAgent } from '../discovery/agents'
import { describePluginComponents, discoverPluginComponents } from '../discovery/components'
import { findManifest, textOf } from '../discovery/manifest'
import {
  collectDiagnostics,
  findUnresolvedRelativeRefs,
  substituteExpertVariables,
} from '../discovery/notes'
import { collectSkills } from '../discovery/skills'
import type { ExpertSkillFile } from '../discovery/skills'

const MAX_PERSONA_BYTES = 256 * 1024

/** The package is there and can't be used; the message is for the user. */
export class UnusablePackage extends Error {
  constructor(
    readonly code: string,
    message: string,
    readonly detail: string,
  ) {
    super(message)
  }
}

export interface BuiltProfile {
  profile: ExpertProfile
  diagnostics: string[]
  internalNotes: string[]
  sourceAgentFile: string
}

const toSkill = (skill: ExpertSkillFile): ExpertProfile['skills'][number] => ({
  name: skill.name,
  description: skill.description,
  path: skill.path,
  instructions: substituteExpertVariables(skill.instructions, { filePath: skill.path }),
  ...(skill.allowedTools.length > 0 && { allowedTools: skill.allowedTools }),
  ...(skill.disableModelInvocation && { disableModelInvocation: true }),
})

function noteReferences(texts: string[]): string[] {
  const references = texts.flatMap(findUnresolvedRelativeRefs)
  if (references.length === 0) return []
  return [`裸相对引用 ${references.length} 处（如 ${references[0]}），按 CLI 语义不预置进上下文`]
}

/** Reads an unpacked package into what an agent needs to speak as the expert. */
export async function buildProfile(
  folder: string,
  slug: string,
  wantedName = '',
): Promise<BuiltProfile> {
  const found = await findManifest(folder)
  if (!found)
    throw new UnusablePackage(
      'invalid-package',
      '专家包缺少 plugin.json',
      `包根 ${folder} 下未找到 .spindrel-plugin/plugin.json`,
    )
  const { manifest, baseDir: pluginRoot } = found
  const components = await discoverPluginComponents(pluginRoot, manifest)
  const agents = await collectAgents(pluginRoot, manifest, slug)
  const lead = pickLeadAgent(agents, manifest, components.settingsAgent)
  if (!lead) {
    const { settingsAgent } = components
    const declared = `settings.agent=${settingsAgent || '(空)'}，agentName=${textOf(manifest.agentName) || '(空)'}`
    throw new UnusablePackage(
      'missing-persona',
      '专家包缺少主 agent 定义',
      `${declared}，agents/ 下无可用的 Markdown`,
    )
  }
  const persona = substituteExpertVariables(lead.body, { filePath: lead.path, pluginRoot })
  if (Buffer.byteLength(persona) > MAX_PERSONA_BYTES)
    throw new UnusablePackage(
      'invalid-package',
      '专家人格内容过大',
      `超过 ${MAX_PERSONA_BYTES} 字节：${lead.path}`,
    )
  const skillFiles = await collectSkills(pluginRoot, manifest)
  const skills = skillFiles.map(toSkill)
  return {
    profile: {
      slug,
      name: wantedName.trim() || textOf(manifest.name) || slug,
      persona,
      pluginRoot,
      agents: agents.map(({ name, description, path, skills: own }) => ({
        name,
        description,
        path,
        role: name === lead.name ? 'lead' : 'member',
        ...(own.length > 0 && { skills: own }),
      })),
      skills,
    },
    diagnostics: [
      ...collectDiagnostics(manifest, agents.length, skills.length),
      ...skillFiles.flatMap(({ name, truncated }) =>
        truncated ? [`技能「${name}」正文超限，已截断`] : [],
      ),
    ],
    internalNotes: [
      describePluginComponents(components),
      ...noteReferences([persona, ...skills.map(({ instructions }) => instructions)]),
    ],
    sourceAgentFile: lead.path,
  }
}
