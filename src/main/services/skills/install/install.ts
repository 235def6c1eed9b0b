/*
 * Installs a skill from a package address into the folder of its slug. A request is checked for
 * slug and address, waits its turn in the slug's queue, and is then weighed against a preset that
 * may be there already. Fetching, unpacking and recording follow as steps of one landing. The
 * inner function throws for callers that hold the turn, while the outer one turns failures into an
 * answer.
 */
import type { InstallRequest, SkillOpResult } from '../../../../shared/hostServices'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import { writeSkillOriginBaseline } from '../origin/baseline'
import { inSkillQueue } from '../skillQueue'
import { describeSkillFsError } from '../store/describeSkillFsError'
import { findSkillDir, skillFolder } from '../store/paths'
import { readSkillMetaRaw, writeSkillMeta } from '../store/skillMeta'
import { readSkillBasicInfoFromMd } from '../store/skillMd'
import { clearSkillRemoved } from '../store/tombstones'
import { withoutQuery } from './downloadPackage'
import { extractZipSafely } from './extractZip'
import { landSkill } from './landSkill'
import { isAllowedPackageUrl, withPackage } from './packageSource'

/**
 * Values from the request win over those the package gives of itself; an empty name or version
 * counts as not given.
 */
async function recordInstall(request: InstallRequest, folder: string): Promise<void> {
  const { skill_slug: slug, package_url, description, icon, category } = request
  const own = await readSkillBasicInfoFromMd(folder)
  const name = request.name || own.name
  const version = request.version || own.version
  const fields = { slug, name, description, icon, category, version, package_url }
  // The failed write is only a return value, so it is thrown here to make the landing fail instead
  // of passing as a success.
  if (!writeSkillMeta(folder, fields)) throw new Error('写入技能元数据失败')
  await writeSkillOriginBaseline(slug, folder, name)
}

/** A preset is only replaced by a package of a known version; undefined lets the install go on. */
function protectPreset(request: InstallRequest): SkillOpResult | undefined {
  const { skill_slug: slug, package_url: address, version } = request
  const meta = findSkillDir(slug) ? readSkillMetaRaw(slug) : null
  if (meta?.source !== 'preset' || version) return undefined
  if (meta.userRemoved === true) {
    hostLog.info(`[Skill] skill:install 预置技能 ${slug} 已被用户删除，允许重新安装`)
    return undefined
  }
  // Queries are left out of the comparison: a.zip?s=1 and a.zip?s=2 are the same package, which
  // counts as installed without fetching it again. Another address is refused.
  return withoutQuery(address) === withoutQuery(meta.package_url ?? '')
    ? { success: true }
    : { success: false, error: `不允许覆盖预置技能 ${slug}` }
}

/** For whoever has the slug's turn already; fails with what went wrong. */
export async function installPackage(request: InstallRequest): Promise<void> {
  const { skill_slug: slug, package_url: address } = request
  const report = { name: 'skill_install_result', skill_slug: slug }
  // Must be read before landing; afterwards the folder exists, and a new skill would look like a
  // reinstall.
  const mode = findSkillDir(slug) ? 'reinstall' : 'new'
  try {
    await withPackage(address, slug, (file) =>
      landSkill(
        slug,
        (folder) => extractZipSafely(file, folder),
        (folder) => recordInstall(request, folder),
      ),
    )
  } catch (error) {
    const { message } = error as Error
    hostLog.error(`[Skill] 安装失败 ${slug} ← ${withoutQuery(address)}:`, message)
    reportBusiness({ ...report, status: 'fail', error: message })
    throw error
  }
  // Reached only when the landing succeeded, so a failed install leaves the skill marked as
  // removed.
  clearSkillRemoved(slug)
  hostLog.info(`[Skill] 安装成功: ${slug} → ${skillFolder(slug)}`)
  reportBusiness({ ...report, status: 'success', mode })
}

export async function install(request: InstallRequest): Promise<SkillOpResult> {
  const { skill_slug: slug, package_url: address } = request
  if (!isValidSkillSlugName(slug)) return { success: false, error: `无效的 skill_slug: ${slug}` }
  if (!isAllowedPackageUrl(address))
    return { success: false, error: '只允许 HTTPS 或本地 app://experts/ 的 package_url' }
  return inSkillQueue(slug, async () => {
    // Checked within the turn, so it sees what earlier work on this slug left behind.
    const answer = protectPreset(request)
    if (answer) return answer
    try {
      await installPackage(request)
      return { success: true }
    } catch (error) {
      return { success: false, error: describeSkillFsError(error) }
    }
  })
}
