import type { LocalSkillVersion } from '../../../shared/hostServices'
import { log } from '../text/hostLog'
import { summarize } from './skillItem'
import type { ExpertSkillSyncDetail, ExpertSkillSyncResult, SkillItem } from './skillItem'

/** Comes and changes only where it is asked for. */
const SYSTEM_RESERVED_SLUGS = new Set(['expert-distillation'])

const say = (line: string) => log(`[ExpertSkillSync] ${line}`)

function withoutRepeated(skills: SkillItem[]): SkillItem[] {
  const first = new Map<string, SkillItem>()
  for (const skill of skills)
    if (skill.skill_slug && !first.has(skill.skill_slug)) first.set(skill.skill_slug, skill)
  if (first.size < skills.length) say(`技能去重: ${skills.length} → ${first.size}`)
  return [...first.values()]
}

async function readLocalVersions(): Promise<Record<string, LocalSkillVersion>> {
  try {
    return await window.api.getLocalSkillVersions()
  } catch (error) {
    say(`读取本地技能版本失败: ${(error as Error).message}`)
    return {}
  }
}

function decide(
  { skill_slug: slug, version = '', package_url: address = '' }: SkillItem,
  local: LocalSkillVersion | undefined,
  isForced: boolean,
): ExpertSkillSyncDetail['action'] {
  if (!isForced && (local?.source === 'preset' || SYSTEM_RESERVED_SLUGS.has(slug))) return 'skip'
  if (!local) return 'install'
  if (version && version === local.version) return 'skip'
  const isSamePackage = !version && address === local.package_url
  return !isForced && isSamePackage ? 'skip' : 'update'
}

/** What kept a skill from being installed; undefined when nothing did. */
async function install(skill: SkillItem): Promise<string | undefined> {
  const { skill_slug, package_url, version = '' } = skill
  if (!package_url) return '缺少 package_url'
  try {
    const { success, error } = await window.api.installSkillLocal({
      skill_slug,
      package_url,
      version,
    })
    return success ? undefined : error || '安装失败'
  } catch (error) {
    return (error as Error).message
  }
}

/** Installs what is missing or out of date, one after the other; one that fails stops no other. */
export async function syncSkills(
  skills: SkillItem[],
  { forceUpdate = false } = {},
): Promise<ExpertSkillSyncResult> {
  if (skills.length === 0) return summarize([])
  const wanted = withoutRepeated(skills)
  const installed = await readLocalVersions()
  const details: ExpertSkillSyncDetail[] = []
  for (const skill of wanted) {
    const { skill_slug: slug, version: remoteVersion = '' } = skill
    const local = Object.hasOwn(installed, slug) ? installed[slug] : undefined
    const action = decide(skill, local, forceUpdate)
    const error = action === 'skip' ? undefined : await install(skill)
    const versions = { remoteVersion, localVersion: local?.version ?? '' }
    details.push({ slug, ...versions, action, success: !error, ...(error && { error }) })
    say(`${slug}: ${action} ${versions.localVersion} → ${remoteVersion} ${error ?? ''}`)
  }
  return summarize(details)
}
