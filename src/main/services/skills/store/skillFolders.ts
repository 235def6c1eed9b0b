import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, renameSync } from 'node:fs'
import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { hostLog } from '../../log/hostLog'
import { retryWhileBusy } from './fsRetry'
import { skillFolder, skillPaths } from './paths'
import { invalidateSkillMetaCache } from './skillMeta'

/** Begins with a dot, so that neither lists nor the agent take it for a skill. */
const STAGING = '.staging'
const REPLACED = '.replaced'
const besides = (kind: string, slug: string) =>
  path.join(skillPaths.base(), `${kind}.${slug}.${randomUUID().slice(0, 8)}`)

const removeTree = (folder: string) => rm(folder, { recursive: true, force: true })

/** Deleting can take long and stop half-way, so a folder leaves the store in one step before. */
async function moveToTrash(folder: string, slug: string): Promise<void> {
  const target = path.join(skillPaths.trash(), `${slug}-${Date.now()}`)
  await mkdir(skillPaths.trash(), { recursive: true })
  await rename(folder, target)
  hostLog.info(`[Skill] 已移入回收站: ${slug} → ${target}`)
  removeTree(target).catch((error: Error) =>
    hostLog.error(`[Skill] 回收站清理失败（下次启动重试） ${target}:`, error.message),
  )
}

const moveSkillDirToTrash = async (slug: string): Promise<void> => {
  if (existsSync(skillFolder(slug))) await moveToTrash(skillFolder(slug), slug)
}

/** Fails with the last error when the folder stays. */
export async function removeSkillDir(slug: string): Promise<void> {
  const tellBusy = (ms: number, code: string) =>
    hostLog.warn(`[Skill] 删除技能目录被占用，${ms}ms 后重试 ${slug}（code=${code}）`)
  try {
    await retryWhileBusy(() => moveSkillDirToTrash(slug), tellBusy)
  } catch (error) {
    hostLog.warn(`[Skill] 移入回收站失败 ${slug}:`, (error as Error).message)
    await retryWhileBusy(() => removeTree(skillFolder(slug)), tellBusy)
  } finally {
    invalidateSkillMetaCache(slug)
  }
}

/** The new folder takes the slug's place whole, or the old one stays. */
export async function swapIn(slug: string, staged: string): Promise<void> {
  const target = skillFolder(slug)
  const old = existsSync(target) ? besides(REPLACED, slug) : undefined
  if (old) await retryWhileBusy(() => rename(target, old))
  try {
    await retryWhileBusy(() => rename(staged, target))
  } catch (error) {
    if (old) await retryWhileBusy(() => rename(old, target))
    throw error
  } finally {
    invalidateSkillMetaCache(slug)
  }
  if (old) await moveToTrash(old, slug).catch(() => removeTree(old))
}

/**
 * Makes a skill's folder anew: `fill` puts everything into a place beside it and fails when that is no
 * good skill. Until then the old one stays as it is.
 */
export async function replaceSkillDir<T>(
  slug: string,
  fill: (folder: string) => Promise<T>,
): Promise<T> {
  const staged = besides(STAGING, slug)
  try {
    await retryWhileBusy(() => mkdir(staged, { recursive: true }))
    const result = await fill(staged)
    await swapIn(slug, staged)
    return result
  } finally {
    await removeTree(staged).catch(() => {})
  }
}

/**
 * After a kill in the middle of a change: the old skill comes back unless the new one is there. Runs
 * before anything else changes the store.
 */
export function recoverSkillFolders(): void {
  mkdirSync(skillPaths.trash(), { recursive: true })
  for (const name of readdirSync(skillPaths.base())) {
    const [, kind, slug = ''] = /^(\.\w+)\.([\w-]+)\.[\w-]+$/.exec(name) ?? []
    const isLeftOver = kind === REPLACED || kind === STAGING || /^__(tmp|init)_.*\.zip$/.test(name)
    if (!isLeftOver) continue
    const isMissing = kind === REPLACED && !existsSync(skillFolder(slug))
    const target = isMissing ? skillFolder(slug) : path.join(skillPaths.trash(), name)
    renameSync(path.join(skillPaths.base(), name), target)
  }
}

export async function purgeSkillTrash(): Promise<void> {
  const left = await readdir(skillPaths.trash()).catch(() => [])
  for (const name of left) await removeTree(path.join(skillPaths.trash(), name)).catch(() => {})
  if (left.length > 0) hostLog.info(`[Skill] 回收站清理：${left.length} 项`)
}
