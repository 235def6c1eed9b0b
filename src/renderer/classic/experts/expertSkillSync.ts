import { log } from '../text/hostLog'
import { summarize } from './skillItem'
import type { ExpertId, ExpertSkillSyncDetail, ExpertSkillSyncResult, SkillItem } from './skillItem'
import { syncSkills } from './syncSkills'

const BACKGROUND_SYNC_COOLDOWN_MS = 5 * 60 * 1000

const say = (line: string) => log(`[ExpertSkillSync] ${line}`)

async function readBlock(skill: SkillItem): Promise<string[]> {
  const { skill_slug: slug, name_cn, skill_name } = skill
  if (!slug) return []
  try {
    const { success, content } = await window.api.readSkillMd(slug)
    if (!success || !content) return []
    return [`<skill name="${name_cn || skill_name || slug}" slug="${slug}">\n${content}\n</skill>`]
  } catch (error) {
    say(`读取 SKILL.md 失败 ${slug}: ${(error as Error).message}`)
    return []
  }
}

/** The instructions of the installed skills, after those that a conversation has already. */
async function composeSkillsSystemPrompt(base: string, skills: SkillItem[]): Promise<string> {
  const blocks = await Promise.all(skills.map(readBlock))
  return [base, ...blocks.flat()].filter(Boolean).join('\n\n')
}

/** What the backend knows of a skill, or the failure to find out. */
async function lookUp(slug: string): Promise<SkillItem | ExpertSkillSyncDetail> {
  const failed = (error: string): ExpertSkillSyncDetail => ({
    slug,
    remoteVersion: '',
    localVersion: '',
    action: 'install',
    success: false,
    error,
  })
  try {
    const { skill } = await window.SkillsApi!.getSkillDetail(slug, 'square', true)
    return skill ? { ...skill, skill_slug: skill.skill_slug || slug } : failed('后端未返回技能信息')
  } catch (error) {
    return failed(`获取技能详情失败: ${(error as Error).message}`)
  }
}

async function ensureSkillsBySlug(slugs: string[]): Promise<ExpertSkillSyncResult> {
  const found: SkillItem[] = []
  const failures: ExpertSkillSyncDetail[] = []
  for (const slug of slugs) {
    const answer = await lookUp(slug)
    if ('action' in answer) failures.push(answer)
    else found.push(answer)
  }
  const { details } = await syncSkills(found)
  return summarize([...details, ...failures])
}

/** Keeps an expert's skills usable before a conversation with them begins. */
export function createExpertSkillSync() {
  const endedAt = new Map<string, number>()
  const running = new Map<string, Promise<ExpertSkillSyncResult>>()

  /** Whoever asks while a run for the same expert is on its way gets what it brings. */
  function ensureSkillsSynced(id: ExpertId, skills: SkillItem[]): Promise<ExpertSkillSyncResult> {
    const key = String(id)
    if (skills.length === 0) return Promise.resolve(summarize([]))
    const known = running.get(key)
    if (known) return known
    const sync = syncSkills(skills)
      .then((result) => {
        endedAt.set(key, Date.now())
        return result
      })
      .finally(() => running.delete(key))
    running.set(key, sync)
    return sync
  }

  return {
    syncSkills,
    ensureSkillsSynced,
    async syncSkillsInBackground(id: ExpertId, skills: SkillItem[]) {
      const last = endedAt.get(String(id)) ?? -Infinity
      const isRecent = Date.now() - last < BACKGROUND_SYNC_COOLDOWN_MS
      if (isRecent && !running.has(String(id))) return summarize([])
      try {
        return await ensureSkillsSynced(id, skills)
      } catch (error) {
        say(`后台同步失败 ${id}: ${(error as Error).message}`)
        return summarize([])
      }
    },
    composeSkillsSystemPrompt,
    ensureSkillsBySlug,
  }
}

export type ExpertSkillSync = ReturnType<typeof createExpertSkillSync>
