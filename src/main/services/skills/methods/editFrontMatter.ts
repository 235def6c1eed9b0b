import { blockLength, isBlockMark, joinFrontMatter, splitFrontMatter } from '../store/frontMatter'

const KEYS = ['name_cn', 'description', 'category', 'version'] as const

export type SkillMdChanges = Partial<Record<(typeof KEYS)[number], string>>

/** A value stands on one line. */
const lineFor = (key: string, value: string) => `${key}: ${value.replace(/\s*[\r\n]+\s*/g, ' ')}`

function setField(lines: string[], key: string, value: string): string[] {
  const index = lines.findIndex((line) => line.startsWith(`${key}:`))
  if (index < 0) return [...lines, lineFor(key, value)]
  const hasBlock = isBlockMark(lines[index]!.slice(key.length + 1).trim())
  const following = lines.slice(index + 1)
  const rest = hasBlock ? following.slice(blockLength(following)) : following
  return [...lines.slice(0, index), lineFor(key, value), ...rest]
}

/** Sets what is given in a skill's front matter, and begins one where there is none. */
export function editFrontMatter(text: string, changes: SkillMdChanges): string {
  const parts = splitFrontMatter(text)
  const given = KEYS.filter((key) => changes[key] !== undefined)
  if (!parts) {
    const lineEnd = text.includes('\r\n') ? '\r\n' : '\n'
    const lines = given.filter((key) => changes[key]).map((key) => lineFor(key, changes[key]!))
    return ['---', ...lines, '---', text].join(lineEnd)
  }
  const lines = given.reduce(
    (current, key) => setField(current, key, changes[key]!),
    parts.block ? parts.block.split(/\r?\n/) : [],
  )
  return joinFrontMatter({ ...parts, block: lines.join(parts.lineEnd) })
}
