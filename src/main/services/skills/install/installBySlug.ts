import type { InstallBySlugResult, InstallFailure } from '../../../../shared/hostServices'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { getCurrentToken } from '../../auth/signedIn'
import { hostLog } from '../../log/hostLog'
import { inSkillQueue } from '../skillQueue'
import { describeSkillFsError } from '../store/describeSkillFsError'
import { inspectLocalSkill } from '../store/skillMeta'
import { BadPackageError } from './badPackage'
import { installPackage } from './install'
import { resolvePackage } from './resolvePackage'

const running = new Map<string, Promise<InstallBySlugResult>>()

/** Who asks for a skill that is on its way gets the outcome of that install. */
export function withSkillInstallLock(
  slug: string,
  run: () => Promise<InstallBySlugResult>,
): Promise<InstallBySlugResult> {
  const known = running.get(slug)
  if (known) return known
  const own = inSkillQueue(slug, run).finally(() => running.delete(slug))
  running.set(slug, own)
  return own
}

const fail = (reason: InstallFailure, error: string): InstallBySlugResult => ({
  success: false,
  reason,
  error,
})

const ALREADY_INSTALLED: InstallBySlugResult = {
  success: true,
  skipped: true,
  reason: 'already_installed',
}

/** What Node.js calls a download that never began, took too long or broke off. */
const LOST_CONNECTION = /timeout|abort|fetch failed|terminated/i

function describeFailure(error: unknown): InstallBySlugResult {
  const text = describeSkillFsError(error)
  if (error instanceof BadPackageError) return fail('invalid_package', text)
  return fail(LOST_CONNECTION.test(text) ? 'network' : 'install_failed', text)
}

async function runInstallBySlug(slug: string, givenToken: string): Promise<InstallBySlugResult> {
  const token = givenToken || getCurrentToken()
  if (!token) return fail('unauthorized', '缺少登录态，无法解析技能安装包')
  const found = await resolvePackage(slug, token)
  if (!found.ok) return fail(found.reason, found.error)
  const { packageUrl: package_url, version } = found
  try {
    await installPackage({ skill_slug: slug, package_url, ...(version && { version }) })
    hostLog.info(`[Skill] installBySlug 安装成功: ${slug}`)
    return { success: true }
  } catch (error) {
    return describeFailure(error)
  }
}

/** Brings a skill of the market onto this machine. */
export async function installBySlug(request: {
  skill_slug: string
  token?: string
}): Promise<InstallBySlugResult> {
  const slug = String(request.skill_slug ?? '').trim()
  if (!isValidSkillSlugName(slug)) return fail('invalid_slug', `无效的 skill_slug: ${slug}`)
  if (inspectLocalSkill(slug).installed) return ALREADY_INSTALLED
  return withSkillInstallLock(slug, async () =>
    inspectLocalSkill(slug).installed
      ? ALREADY_INSTALLED
      : runInstallBySlug(slug, request.token ?? ''),
  )
}
