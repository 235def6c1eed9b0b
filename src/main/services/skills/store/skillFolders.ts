import { existsSync, mkdirSync, readdirSync, renameSync } from 'node:fs'
import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { moveInto, replaceFolder } from '../../../../files/replaceFolder'
import { retryWhileBusy } from '../../../../files/retryWhileBusy'
import { hostLog } from '../../log/hostLog'
import { skillFolder, skillPaths } from './paths'
import { invalidateSkillMetaCache } from './skillMeta'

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

/** A folder takes the slug's place whole, or the old one stays. */
export async function swapIn(slug: string, whole: string): Promise<void> {
  try {
    await moveInto(skillFolder(slug), whole)
  } finally {
    invalidateSkillMetaCache(slug)
  }
}

/** Makes a skill's folder anew; `fill` fails when what it brings is no good skill. */
export async function replaceSkillDir<T>(
  slug: string,
  fill: (folder: string) => Promise<T>,
): Promise<T> {
  try {
    return await replaceFolder(skillFolder(slug), fill)
  } finally {
    invalidateSkillMetaCache(slug)
  }
}

/** As `replaceFolder` names them; earlier versions put something behind the slug. */
const LEFT_OVER = /^\.(staging|replaced)\.([^.]+)/

/**
 * After a kill in the middle of a change: the old skill comes back unless the new one is there. Runs
 * before anything else changes the store.
 */
export function recoverSkillFolders(): void {
  mkdirSync(skillPaths.trash(), { recursive: true })
  for (const name of readdirSync(skillPaths.base())) {
    const [isLeftOver, kind, slug = ''] = LEFT_OVER.exec(name) ?? []
    if (!isLeftOver && !/^__(tmp|init)_.*\.zip$/.test(name)) continue
    const isMissing = kind === 'replaced' && !existsSync(skillFolder(slug))
    const trash = path.join(skillPaths.trash(), `${name}-${Date.now()}`)
    const target = isMissing ? skillFolder(slug) : trash
    renameSync(path.join(skillPaths.base(), name), target)
  }
}

export async function purgeSkillTrash(): Promise<void> {
  const left = await readdir(skillPaths.trash()).catch(() => [])
  for (const name of left) await removeTree(path.join(skillPaths.trash(), name)).catch(() => {})
  if (left.length > 0) hostLog.info(`[Skill] 回收站清理：${left.length} 项`)
}
