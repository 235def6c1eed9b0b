/*
 * Prepares the home for a start of the runtime: makes its folders, collects the places to look for
 * skills, stages the expert adapter and writes the deploy patch. The adapter has to come before
 * the patch, because the patch text is built from what the staging returns.
 */
import { mkdirSync } from 'node:fs'
import path from 'node:path'
import { mergeSkillRootCandidates, OFFICIAL_CATALOG_SLUGS } from '../../../../shared/skills'
import { homeFolders } from '../../home/homeFolders'
import { readCachedSlugs } from '../../skills/catalogCache'
import { buildDeployPatchYaml } from './deployPatch'
import { stageExpertAdapter } from './expertAdapter'
import { writeIfChanged } from './writeIfChanged'
import type { ZuvPaths } from './zuvPaths'

const FOLDERS = [
  'agents',
  'sessions',
  'skills',
  'attachments',
  'expert-bindings',
  'expert-prepared',
  'expert-packages',
  'plugins/expert',
  'profiles/web',
]

export interface ProgramPlugins {
  credentialPlugin?: string
  webSearchPlugin?: string
}

/** Makes the home as a starting runtime wants it. */
export function ensureZuvHomeLayout(paths: ZuvPaths, plugins: ProgramPlugins): ZuvPaths {
  const { root, home, skillsDir, deployPatch, agentsMd } = paths
  for (const folder of FOLDERS) mkdirSync(path.join(home, folder), { recursive: true })
  // Both whole skill folders stand ahead of the candidates derived from slugs. The cached slugs
  // are read from the home, so this list can differ between two starts.
  const skillDirs = [
    skillsDir,
    homeFolders.skills(),
    ...mergeSkillRootCandidates([...OFFICIAL_CATALOG_SLUGS], readCachedSlugs(home), skillsDir),
  ]
  const expertAdapter = stageExpertAdapter(root, path.dirname(deployPatch))
  writeIfChanged(deployPatch, buildDeployPatchYaml({ home, skillDirs, expertAdapter, ...plugins }))
  // What stood there would speak in the sessions of all experts.
  writeIfChanged(agentsMd, '')
  return paths
}
