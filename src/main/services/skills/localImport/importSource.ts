import { existsSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import path from 'node:path'
import type {
  ImportFailure,
  SkillImportRequest,
  SkillImportResult,
  SkillOpResult,
} from '../../../../shared/hostServices'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { MissingSkillMdError } from '../install/landSkill'
import { inSkillQueue } from '../skillQueue'
import { skillFolder } from '../store/paths'
import { inspectLocalSkill } from '../store/skillMeta'
import { readSkillBasicInfoFromMd } from '../store/skillMd'
import { clearSkillRemoved } from '../store/tombstones'
import { findSkillMdText, isZipName } from './findSkillMd'
import { landLocalSource } from './landLocalSource'
import type { LocalSource } from './landLocalSource'
import { identifySource } from './sourceIdentity'
import type { SourceIdentity } from './sourceIdentity'

const fail = (error_code: ImportFailure, error?: string): SkillImportResult => ({
  success: false,
  error_code,
  ...(error && { error }),
})

/** The source, or why it can't be one. */
async function inspectSource(given: unknown): Promise<LocalSource | SkillImportResult> {
  if (!given || typeof given !== 'string') return fail('invalid_params', 'source_path 不能为空')
  if (!existsSync(given)) return fail('not_found', `源路径不存在: ${given}`)
  try {
    const isFolder = (await stat(given)).isDirectory()
    if (isFolder || isZipName(given)) return { path: given, isFolder }
  } catch (error) {
    return fail('stat_failed', `无法读取源路径: ${(error as Error).message}`)
  }
  return fail('unsupported_format', '只支持 .zip 压缩包或文件夹形式的技能包')
}

const findText = ({ path: source, isFolder }: LocalSource) =>
  findSkillMdText(source, isFolder).catch((error: Error) => {
    const kind = isFolder ? 'dir' : 'zip'
    hostLog.error(`[Skill] installFromZipPath: 嗅探 ${kind} SKILL.md 失败: ${error.message}`)
    return undefined
  })

async function importAs(
  source: LocalSource,
  { slug, nameCn }: SourceIdentity,
): Promise<SkillImportResult> {
  if (inspectLocalSkill(slug).installed) {
    hostLog.info(`[Skill] installFromZipPath: 同名技能已安装，跳过重复导入: ${slug}`)
    const installed = nameCn || (await readSkillBasicInfoFromMd(skillFolder(slug))).name
    return { ...fail('already_exists'), skill_slug: slug, skill_name: installed || slug }
  }
  try {
    await landLocalSource(source, slug, 'import', nameCn)
  } catch (error) {
    const { message } = error as Error
    hostLog.error(`[Skill] installFromZipPath 失败 ${slug}: ${message}`)
    return error instanceof MissingSkillMdError
      ? fail('missing_skill_md_after_install', '安装后未在目标目录检测到 SKILL.md，已回滚')
      : fail('install_exception', message)
  }
  const kind = source.isFolder ? '文件夹' : 'zip'
  hostLog.info(`[Skill] 从${kind}安装成功: ${slug} ← ${source.path}`)
  clearSkillRemoved(slug)
  return { success: true, skill_slug: slug, skill_name: nameCn || slug }
}

/** Imports a zip or a folder, under the name that the skill gives itself. */
export async function installFromZipPath(
  request: SkillImportRequest = {},
): Promise<SkillImportResult> {
  const source = await inspectSource(request.source_path ?? request.zip_path)
  if ('success' in source) return source
  const name = path.basename(source.path)
  const text = await findText(source)
  if (text === undefined) {
    const kind = source.isFolder ? '文件夹' : '压缩包'
    return fail('missing_skill_md', `所选${kind}中未找到 SKILL.md 文件，无法导入：${name}`)
  }
  const identity = identifySource(text, source.path, request.fallback_name)
  if (!identity) return fail('invalid_slug', `无法从源推导有效 skill_slug（源: ${name}）`)
  return inSkillQueue(identity.slug, () => importAs(source, identity))
}

/** Stores a skill that the user has made, over an older one. */
export async function saveCreated(request: {
  skill_slug: string
  local_path: string
}): Promise<SkillOpResult> {
  const { skill_slug: slug, local_path: source } = request
  if (!isValidSkillSlugName(slug)) return { success: false, error: `无效的 skill_slug: ${slug}` }
  try {
    await inSkillQueue(slug, () =>
      landLocalSource({ path: source, isFolder: !isZipName(source) }, slug, 'user'),
    )
    hostLog.info(`[Skill] 创建技能已保存: ${slug} → ${skillFolder(slug)}`)
    return { success: true }
  } catch (error) {
    const { message } = error as Error
    hostLog.error(`[Skill] saveCreated 失败 ${slug}:`, message)
    return { success: false, error: message }
  }
}
