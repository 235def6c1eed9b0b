import { readFileSync } from 'node:fs'
import { writeWhole } from '../../../../files/writeWhole'
import { isRecord } from '../../../../shared/isRecord'
import { hostLog } from '../../log/hostLog'
import { skillPaths } from './paths'

type Tombstones = Readonly<Record<string, unknown>>

let kept: Tombstones | undefined

/** Slug to the time at which the user removed the skill; the folder itself is gone. */
function readTombstones(): Tombstones {
  if (kept) return kept
  try {
    const value: unknown = JSON.parse(readFileSync(skillPaths.tombstones(), 'utf8'))
    kept = isRecord(value) ? value : {}
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT')
      hostLog.error('[Skill] 读取卸载墓碑失败，按空处理:', (error as Error).message)
    kept = {}
  }
  return kept
}

function writeTombstones(next: Tombstones): void {
  kept = next
  try {
    writeWhole(skillPaths.tombstones(), JSON.stringify(next, null, 2))
  } catch (error) {
    hostLog.error('[Skill] 写入卸载墓碑失败:', (error as Error).message)
  }
}

/** Presets that the user removed don't come back, neither here nor in the cloud. */
export const isSkillRemoved = (slug: string): boolean => Object.hasOwn(readTombstones(), slug)

export function getSkillRemovedAt(slug: string): number | undefined {
  const time = isSkillRemoved(slug) ? readTombstones()[slug] : undefined
  return typeof time === 'number' && time > 0 ? time : undefined
}

/** The first removal counts. */
export function markSkillRemoved(slug: string): void {
  if (!slug || (isSkillRemoved(slug) && readTombstones()[slug])) return
  writeTombstones({ ...readTombstones(), [slug]: Date.now() })
}

export function clearSkillRemoved(slug: string): void {
  if (!isSkillRemoved(slug)) return
  const { [slug]: _gone, ...others } = readTombstones()
  writeTombstones(others)
}
