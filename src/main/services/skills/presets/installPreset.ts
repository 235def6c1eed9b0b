/*
 * Installs or upgrades one preset: withDownload hands over the package file, landSkill is given
 * the steps that extract it into a folder and record it there, and recordPreset writes the
 * metadata and then the baseline. The local state is read first and can call the install off.
 * Failures come back as a result with success false, so one bad preset doesn't end its batch.
 */
import type { InstallBySlugResult } from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'
import { withoutQuery } from '../install/downloadPackage'
import { extractZipSafely } from '../install/extractZip'
import { landSkill } from '../install/landSkill'
import { withDownload } from '../install/packageSource'
import { writeSkillOriginBaseline } from '../origin/baseline'
import { describeSkillFsError } from '../store/describeSkillFsError'
import { skillFolder } from '../store/paths'
import { readMetaFile, writeSkillMeta } from '../store/skillMeta'
import { readSkillBasicInfoFromMd } from '../store/skillMd'
import { readLocalSkillState } from './localState'
import type { SceneSkillPlanItem } from './planPresets'

/** The backend's version counts, or a package that says another would be upgraded for ever. */
async function recordPreset(item: SceneSkillPlanItem, folder: string, enabled: boolean) {
  const { skill_slug: slug, package_url } = item
  const own = await readSkillBasicInfoFromMd(folder)
  // If the backend says 1.2 and the package 1.1, 1.2 is stored; the package's own version counts
  // only when the backend gives none.
  const version = item.version || own.version
  const fields = { slug, name: own.name, version, source: 'preset', package_url, enabled }
  // The throw makes the whole step fail; otherwise a baseline would follow metadata that wasn't
  // written.
  if (!writeSkillMeta(folder, fields)) throw new Error('写入技能元数据失败')
  await writeSkillOriginBaseline(slug, folder, own.name)
}

/** For whoever has the slug's turn. The plan may be old by then, so the user's wish is looked at anew. */
export async function installPreset(item: SceneSkillPlanItem): Promise<InstallBySlugResult> {
  const { skill_slug: slug, package_url: address, reason } = item
  try {
    const { userRemoved, userModified } = await readLocalSkillState(slug)
    // A skill that the user has removed or changed is left alone and counts as not installed.
    if (userRemoved || userModified) return { success: false, reason: 'install_failed' }
    // Switched off, it stays so.
    const enabled = reason === 'new' || readMetaFile(skillFolder(slug))?.enabled !== false
    await withDownload(address, slug, (file) =>
      landSkill(
        slug,
        (folder) => extractZipSafely(file, folder),
        (folder) => recordPreset(item, folder, enabled),
      ),
    )
    const what = reason === 'upgrade' ? '升级' : '安装'
    hostLog.info(`[Skills] 场景预装技能已${what} ${slug}@${item.version || 'unknown'}`)
    return { success: true }
  } catch (error) {
    const { message, stack } = error as Error
    // The query of the address is cut off before it goes into the log.
    const details = `reason=${reason} url=${withoutQuery(address)} error=${message} stack=${stack}`
    hostLog.error(`[Skills] 场景预装技能安装失败 ${slug}:`, details)
    return { success: false, reason: 'install_failed', error: describeSkillFsError(error) }
  }
}
