/*
 * Gets text and fields out of a skill's SKILL.md. Parsing works on text alone, so it serves any
 * source; the readers supply that text, whole or just its start, and give an empty string when the
 * file can't be read, which then parses to no fields.
 */
import { open, readFile } from 'node:fs/promises'
import path from 'node:path'
import type { SkillMdFields } from '../../../../shared/hostServices'
import { decodeText } from '../../../../shared/text/decodeText'
import { parseField, splitFrontMatter } from './frontMatter'
import { SKILL_MD } from './paths'

/**
 * The order of keys in a list sets no priority, since parseField takes the first matching line:
 * `name: draw` above `slug: paint` gives `draw`.
 */
const FIELDS = {
  skillSlug: ['slug', 'skill_name', 'name'],
  skillNameCn: ['name_cn', 'display_name', 'title'],
  skillDescription: ['description', 'desc'],
  skillCategory: ['category'],
  skillVersion: ['version'],
} as const satisfies Record<keyof SkillMdFields, readonly string[]>

/**
 * Takes first-level headings alone: `## Usage` has no blank after its first `#` and is passed
 * over.
 */
const firstHeading = (text: string) => /^#[ \t]+(.+)$/m.exec(text)?.[1]?.trim() || undefined

/** Fields that the text lacks are absent. */
export function parseSkillMd(text: string): SkillMdFields {
  const block = splitFrontMatter(text)?.block
  const found: SkillMdFields = {}
  for (const [name, keys] of Object.entries(FIELDS)) {
    const value = block && parseField(block, keys)
    if (value) found[name as keyof SkillMdFields] = value
  }
  found.skillNameCn ??= firstHeading(text)
  // The assignment above can leave the key there with undefined, and an absent field must have no
  // key.
  if (!found.skillNameCn) delete found.skillNameCn
  return found
}

/** Whatever encoding its editor wrote; empty when it can't be read. */
export const readSkillMdText = (folder: string): Promise<string> =>
  readFile(path.join(folder, SKILL_MD)).then(decodeText, () => '')

const START_BYTES = 64 * 1024

/** What lists show stands there, however long the text goes on. */
export async function readSkillMdStart(folder: string): Promise<string> {
  const file = await open(path.join(folder, SKILL_MD)).catch(() => undefined)
  if (!file) return ''
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(START_BYTES), 0, START_BYTES, 0)
    // Only the bytes read are decoded, or a short file would end in the buffer's zeros.
    return decodeText(buffer.subarray(0, bytesRead))
  } catch {
    return ''
  } finally {
    await file.close()
  }
}

export async function readSkillBasicInfoFromMd(
  folder: string,
): Promise<{ name?: string; version?: string }> {
  const { skillNameCn, skillVersion } = parseSkillMd(await readSkillMdText(folder))
  // Spreading undefined adds nothing, so a missing value leaves no key behind.
  return {
    ...(skillNameCn && { name: skillNameCn }),
    ...(skillVersion && { version: skillVersion }),
  }
}
