import type { PrepareExpertRequest, PrepareExpertResult } from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'
import { BadPackageError } from '../../skills/install/badPackage'
import { withoutQuery } from '../../skills/install/downloadPackage'
import { inSkillQueue } from '../../skills/skillQueue'
import { buildProfile, UnusablePackage } from './buildProfile'
import { isSafeExpertSlug, SLUG_PATTERN } from './expertPaths'
import { DownloadFailed, findInstalled, installPackage } from './installPackage'
import type { ExpertInstallMeta } from './installPackage'
import { keepPrepared, readPrepared } from './preparedExpert'
import type { PreparedExpert } from './preparedExpert'
import { forgetPluginPackage, resolvePluginPackage } from './resolvePluginPackage'

type Failure = Extract<PrepareExpertResult, { ok: false }>

const FAILURE_MESSAGES = {
  'package-missing': '专家包不存在或已下线，请联系管理员',
  'download-failed': '专家包下载失败，请稍后重试',
  unauthorized: '登录已过期，请重新登录',
}
const UNRESOLVED = {
  missing: 'package-missing',
  unauthorized: 'unauthorized',
  network: 'download-failed',
} as const

const refuse = (slug: string, code: string, message: string, detail: string): Failure => ({
  ok: false,
  slug,
  code,
  message,
  diagnostics: [detail],
})

/** What this machine refuses, such as a full disk, says nothing about the package. */
function explain(slug: string, error: unknown): Failure {
  const { message } = error as Error
  if (error instanceof UnusablePackage) return refuse(slug, error.code, message, error.detail)
  if (error instanceof BadPackageError)
    return refuse(slug, 'invalid-package', '专家包格式不正确，无法加载', message)
  if (!(error instanceof DownloadFailed)) throw error
  const code = /HTTP 404/.test(message) ? 'package-missing' : 'download-failed'
  return refuse(slug, code, FAILURE_MESSAGES[code], message)
}

const toResult = (prepared: PreparedExpert, isNew = false): PrepareExpertResult => ({
  ok: true,
  slug: prepared.slug,
  name: prepared.name,
  digest: prepared.digest,
  skillCount: prepared.profile.skills.length,
  agentCount: prepared.agentCount,
  diagnostics: prepared.diagnostics ?? [],
  ...(isNew && { internalNotes: prepared.internalNotes }),
})

/** Read once for each archive. */
async function prepareInstalled(
  home: string,
  meta: ExpertInstallMeta,
  name?: string,
): Promise<PrepareExpertResult> {
  const prepared = readPrepared(home, meta.slug)
  if (prepared?.digest === meta.digest) return toResult(prepared)
  const built = await buildProfile(meta.baseDir, meta.slug, name)
  return toResult(keepPrepared(home, meta, built), true)
}

/** Whoever is installed, unless nobody in that package can speak: there may be a better one by now. */
async function prepareKnown(
  home: string,
  installed?: ExpertInstallMeta,
  name?: string,
): Promise<PrepareExpertResult | undefined> {
  try {
    return installed && (await prepareInstalled(home, installed, name))
  } catch (error) {
    if (error instanceof UnusablePackage) return undefined
    throw error
  }
}

async function prepare(
  home: string,
  slug: string,
  { name, force = false }: PrepareExpertRequest,
): Promise<PrepareExpertResult> {
  const installed = await findInstalled(home, slug)
  const known = await prepareKnown(home, installed, name)
  const resolved = await resolvePluginPackage(slug, { force })
  if (!resolved.ok) {
    // Whoever was here before still works while the backend is away.
    if (known) return known
    const code = UNRESOLVED[resolved.reason]
    const detail = `resolve failed for slug=${slug}, reason=${resolved.reason}, detail=${resolved.detail}`
    return refuse(slug, code, FAILURE_MESSAGES[code], detail)
  }
  const { packageUrl } = resolved
  if (known && !force && installed?.packageUrl === withoutQuery(packageUrl)) return known
  try {
    const meta = await installPackage(home, slug, packageUrl, force ? undefined : installed)
    return await prepareInstalled(home, meta, name)
  } catch (error) {
    if (error instanceof DownloadFailed) forgetPluginPackage(slug)
    // An update that can't be used is no reason to lose who works.
    else if (known && !force) return known
    throw error
  }
}

/** Brings an expert's package to this machine and reads it. Rejects only for what this machine refuses. */
export async function prepareExpertPackage(
  home: string,
  request: PrepareExpertRequest,
): Promise<PrepareExpertResult> {
  const slug = String(request.slug ?? '').trim()
  if (!isSafeExpertSlug(slug))
    return refuse(
      slug,
      'invalid-package',
      '专家标识不合法，无法加载',
      `slug 必须匹配 ${SLUG_PATTERN}`,
    )
  const work = () => prepare(home, slug, request)
  const result = await inSkillQueue(`expert/${slug}`, work).catch((error: unknown) =>
    explain(slug, error),
  )
  if (result.ok) hostLog.info(`[expert] ${slug} ${result.digest.slice(0, 12)} 已就绪`)
  else hostLog.warn(`[expert] ${slug} ${result.code}: ${result.message}`, result.diagnostics)
  return result
}
