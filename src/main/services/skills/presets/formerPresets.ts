import { hostLog } from '../../log/hostLog'
import { isLocalSkillUserModified } from '../origin/userChanges'
import { inSkillQueue } from '../skillQueue'
import { findSkillDir } from '../store/paths'
import { removeSkillDir } from '../store/skillFolders'
import { readSkillMetaRaw } from '../store/skillMeta'

async function removeFormerPreset(slug: string): Promise<boolean> {
  const meta = findSkillDir(slug) ? readSkillMetaRaw(slug) : null
  if (meta?.source !== 'preset' || meta.userRemoved === true) return false
  // What the user has made of it is the user's own.
  if (await isLocalSkillUserModified(slug)) return false
  try {
    await removeSkillDir(slug)
    return true
  } catch (error) {
    hostLog.error(`[Skills][Cleanup] 删除过期预置技能失败 ${slug}:`, (error as Error).message)
    return false
  }
}

/** Presets that the backend no longer lists go, without a tombstone: they may be listed again. */
export async function removeFormerPresets(slugs: string[]): Promise<void> {
  const removed: string[] = []
  for (const slug of slugs)
    if (await inSkillQueue(slug, () => removeFormerPreset(slug))) removed.push(slug)
  if (removed.length > 0)
    hostLog.info(`[Skills][Cleanup] 已清理 ${removed.length} 个过期预置技能: ${removed.join(', ')}`)
  else hostLog.debug('[Skills][Cleanup] 预置技能列表无变化，无需清理')
}
