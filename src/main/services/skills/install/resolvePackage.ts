import type { InstallFailure } from '../../../../shared/hostServices'
import { backendUrl } from '../../../../shared/backendUrl'
import { isRecord } from '../../../../shared/isRecord'
import { mainHttpRequest } from '../../http/mainHttpRequest'
import { hostLog } from '../../log/hostLog'
import { getSkillServiceConfig } from '../config'
import { isAllowedPackageUrl } from './packageSource'

export interface PackageItem {
  skill_slug?: string
  package_url?: string
  version?: string
}

export type SkillResolveOutcome =
  | { ok: true; packageUrl: string; version: string }
  | { ok: false; reason: InstallFailure; error: string }

/** A list of packages, within `data` or beside it; nothing when the backend failed. */
export function readPackageList(reply: unknown): PackageItem[] | undefined {
  if (!isRecord(reply)) return undefined
  if (typeof reply.code === 'number' && reply.code !== 0) return undefined
  const skills = (isRecord(reply.data) ? reply.data.skills : undefined) ?? reply.skills
  return Array.isArray(skills) ? skills.filter(isRecord) : undefined
}

function mapResolveHttpStatus(status: number): InstallFailure | undefined {
  if (status >= 200 && status < 300) return undefined
  if (status === 404) return 'not_supported'
  return status === 401 || status === 403 ? 'unauthorized' : 'network'
}

function parseResolveResponse(reply: unknown, slug: string): SkillResolveOutcome {
  const fail = (reason: InstallFailure): SkillResolveOutcome => ({
    ok: false,
    reason,
    error: `未解析到技能包: ${slug}`,
  })
  const isFailure = !isRecord(reply) || (typeof reply.code === 'number' && reply.code !== 0)
  if (isFailure) return fail('network')
  const item = readPackageList(reply)?.find((one) => String(one.skill_slug) === slug)
  if (!item) return fail('not_found')
  if (!isAllowedPackageUrl(item.package_url)) return fail('invalid_package')
  const version = typeof item.version === 'string' ? item.version : ''
  return { ok: true, packageUrl: item.package_url, version }
}

/** Asks the backend for a list of packages. */
export const requestPackages = (name: string, label: string, body: object, token: string) =>
  mainHttpRequest({
    url: backendUrl(getSkillServiceConfig().apiUrl, `/quenloft/v1/cloud_agent/${name}`),
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: token }) },
    body: JSON.stringify(body),
    label,
  })

/** Where the package of a skill lies. */
export async function resolvePackage(slug: string, token: string): Promise<SkillResolveOutcome> {
  const label = 'cloud_agent_skill_resolve'
  const { status, data } = await requestPackages(
    'skill/resolve',
    label,
    { skill_slugs: [slug] },
    token,
  )
  const reason = mapResolveHttpStatus(status)
  if (!reason) return parseResolveResponse(data, slug)
  hostLog.error(`[Skill] 解析技能包失败 ${slug}: HTTP ${status} (${reason})`)
  return { ok: false, reason, error: `解析接口 HTTP ${status}` }
}
