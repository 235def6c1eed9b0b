/*
 * Stores pinned slugs as one list in a JSON file. Each change reads the whole list, alters one
 * slug and writes everything back; an unreadable file counts as no pins.
 */
import { readFileSync } from 'node:fs'
import { writeWhole } from '../../../../files/writeWhole'
import { skillPaths } from './paths'

/** Pins of skills that have no folder; an installed skill keeps its own. */
export function readPinnedSlugs(file = skillPaths.pins()): string[] {
  try {
    const { pinned } = JSON.parse(readFileSync(file, 'utf8')) as { pinned?: unknown }
    return Array.isArray(pinned)
      ? pinned.filter((slug): slug is string => typeof slug === 'string' && slug !== '')
      : []
  } catch {
    return []
  }
}

export function writePinnedSlug(
  slug: string,
  isPinned: boolean,
  file = skillPaths.pins(),
): boolean {
  if (!slug) return false
  // The set makes pinning twice or unpinning an absent slug harmless. False is returned for an
  // empty slug or a failed write.
  const pins = new Set(readPinnedSlugs(file))
  if (isPinned) pins.add(slug)
  else pins.delete(slug)
  try {
    writeWhole(file, JSON.stringify({ pinned: [...pins] }, null, 2))
    return true
  } catch {
    return false
  }
}
