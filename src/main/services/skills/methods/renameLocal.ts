/*
 * Gives a skill's folder a new slug. The turns of both slugs are taken before move looks at the
 * disk, so other queued work on either skill can't run in between. move renames in place when both
 * names lead to one folder, and otherwise swaps the old folder in under the new name.
 */
import { statSync } from 'node:fs'
import { rename } from 'node:fs/promises'
import type { SkillOpResult } from '../../../../shared/hostServices'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { hostLog } from '../../log/hostLog'
import { inBothSkillQueues } from '../skillQueue'
import { findSkillDir, skillFolder } from '../store/paths'
import { swapIn } from '../store/skillFolders'
import { invalidateSkillMetaCache } from '../store/skillMeta'
import { answering, DONE, refuse } from './answers'

/** Some disks don't tell letter cases apart. */
function isOneFolder(one: string, other: string): boolean {
  // A missing folder gives undefined rather than a throw, so a free name is no match. Inode
  // numbers can repeat between disks, hence the device too.
  const [first, second] = [one, other].map((folder) => statSync(folder, { throwIfNoEntry: false }))
  return first !== undefined && first.ino === second?.ino && first.dev === second.dev
}

async function move(from: string, to: string): Promise<SkillOpResult> {
  const folder = findSkillDir(from)
  if (!folder) return refuse(`目录不存在: ${from}`)
  // For draw → Draw on such a disk, the folder in the way is the skill itself, so there is nothing
  // to swap.
  if (isOneFolder(folder, skillFolder(to))) await rename(folder, skillFolder(to))
  else await swapIn(to, folder)
  invalidateSkillMetaCache(from)
  hostLog.info(`[Skill] 本地目录重命名: ${from} → ${to}`)
  return DONE
}

/** Moves a skill's folder alone, over another skill of the new name. */
export async function renameLocal(request: {
  old_slug: string
  new_slug: string
}): Promise<SkillOpResult> {
  const { old_slug: from, new_slug: to } = request
  if (!isValidSkillSlugName(from) || !isValidSkillSlugName(to)) return refuse('无效的 slug')
  if (from === to) return DONE
  return answering('renameLocal', () => inBothSkillQueues([from, to], () => move(from, to)))
}
