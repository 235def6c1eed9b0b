import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import { hostLog } from '../../log/hostLog'
import { getSkillServiceConfig } from '../config'
import { skillPaths } from '../store/paths'
import { downloadPackage, isHttps } from './downloadPackage'

/** Packages that come with the program. */
const SHIPPED_SCHEME = 'app://experts/'

export const isAllowedPackageUrl = (address: unknown): address is string =>
  typeof address === 'string' && (isHttps(address) || address.startsWith(SHIPPED_SCHEME))

function shippedPackage(slug: string): string | undefined {
  const { expertsResourcesRoot } = getSkillServiceConfig()
  const file = path.join(expertsResourcesRoot, 'skills', `${slug}.zip`)
  return expertsResourcesRoot && existsSync(file) ? file : undefined
}

/** Hands over a downloaded package, which is gone afterwards. */
export async function withDownload<T>(
  address: string,
  slug: string,
  use: (file: string) => Promise<T>,
  { folder = skillPaths.base(), what = '下载技能包' } = {},
): Promise<T> {
  const file = path.join(folder, `__tmp_${slug}_${randomUUID().slice(0, 8)}.zip`)
  try {
    await downloadPackage(address, file, what)
    return await use(file)
  } finally {
    await rm(file, { force: true }).catch(() => {})
  }
}

/** A package that came with the program is taken whatever the address says. */
export async function withPackage<T>(
  address: string,
  slug: string,
  use: (file: string) => Promise<T>,
): Promise<T> {
  const shipped = shippedPackage(slug)
  if (!shipped) return withDownload(address, slug, use)
  hostLog.info(`[Skill] 命中本地技能包 ${slug}，跳过联网下载`)
  return use(shipped)
}
