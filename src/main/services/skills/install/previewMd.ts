import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import path from 'node:path'
import type { SkillText } from '../../../../shared/hostServices'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { flattenSkillDir } from '../store/normalize'
import { hasSkillMd, skillPaths } from '../store/paths'
import { readSkillMdText } from '../store/skillMd'
import { isHttps } from './downloadPackage'
import { extractZipSafely } from './extractZip'
import { withDownload } from './packageSource'

async function readFromPackage(slug: string, address: string): Promise<string> {
  await mkdir(skillPaths.preview(), { recursive: true })
  const scratch = await mkdtemp(path.join(skillPaths.preview(), `${slug}_`))
  try {
    const options = { folder: scratch, what: '预览技能包' }
    const folder = path.join(scratch, 'skill')
    await withDownload(address, slug, (file) => extractZipSafely(file, folder), options)
    await flattenSkillDir(folder)
    if (!hasSkillMd(folder)) throw new Error('zip 包中不存在 SKILL.md')
    return await readSkillMdText(folder)
  } finally {
    await rm(scratch, { recursive: true, force: true }).catch(() => {})
  }
}

/** The instructions of a package that isn't installed. */
export async function previewMdByUrl(request: {
  skill_slug: string
  package_url: string
}): Promise<SkillText> {
  const { skill_slug: slug, package_url: address } = request
  const fail = (error: string) => ({ success: false, content: '', error })
  if (!isValidSkillSlugName(slug)) return fail(`无效的 skill_slug: ${slug}`)
  if (!isHttps(String(address))) return fail('只允许 HTTPS 的 package_url')
  try {
    const content = await readFromPackage(slug, address)
    hostLog.info(`[Skill] 预览下载成功: ${slug} (${content.length} chars)`)
    return { success: true, content }
  } catch (error) {
    hostLog.error(`[Skill] 预览失败 ${slug}:`, (error as Error).message)
    return fail((error as Error).message)
  }
}
