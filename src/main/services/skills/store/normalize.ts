import { readdir, readFile, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import { hostLog } from '../../log/hostLog'
import { joinFrontMatter, splitFrontMatter } from './frontMatter'
import { hasSkillMd, SKILL_MD } from './paths'

/** A text without front matter stays as it is. */
async function changeFrontMatter(
  folder: string,
  what: string,
  change: (block: string, lineEnd: string) => string,
): Promise<boolean> {
  if (!hasSkillMd(folder)) return false
  try {
    const file = path.join(folder, SKILL_MD)
    const parts = splitFrontMatter(await readFile(file, 'utf8'))
    if (!parts) return false
    const block = change(parts.block, parts.lineEnd)
    if (block === parts.block) return false
    writeWhole(file, joinFrontMatter({ ...parts, block }), { isDocument: true })
    return true
  } catch (error) {
    hostLog.error(`[Skills] ${what} 失败 ${folder}:`, (error as Error).message)
    return false
  }
}

/** Where a skill comes from is the host's to say, not the package's. */
export async function sanitizeSkillMdSource(folder: string): Promise<void> {
  const isChanged = await changeFrontMatter(folder, 'sanitizeSkillMdSource', (block) =>
    block.replace(/^source[ \t]*:.*$/m, '').replace(/\n{2,}/g, '\n'),
  )
  if (isChanged)
    hostLog.info(`[Skills] sanitizeSkillMdSource: 已从 ${folder}/SKILL.md 移除 source 字段`)
}

/** The runtime knows a skill by this name, which must be its folder's. */
export async function normalizeSkillMdName(folder: string, slug: string): Promise<void> {
  const target = (slug || path.basename(folder)).trim().toLowerCase()
  if (!target) return
  const line = `name: ${target}`
  const isChanged = await changeFrontMatter(folder, 'normalizeSkillMdName', (block, lineEnd) => {
    const own = /^name[ \t]*:[^\r\n]*/m
    if (own.test(block)) return block.replace(own, () => line)
    return block ? line + lineEnd + block : line
  })
  if (isChanged) hostLog.info(`[Skills] normalizeSkillMdName: ${folder}/SKILL.md name → ${target}`)
}

/** Moves what a folder holds; what the target has already is left out. */
export async function moveEntries(from: string, to: string): Promise<void> {
  const taken = new Set(await readdir(to))
  for (const name of await readdir(from))
    if (!taken.has(name)) await rename(path.join(from, name), path.join(to, name))
}

/** Many packages hold one folder with the skill in it. */
export async function flattenSkillDir(folder: string): Promise<void> {
  try {
    await rm(path.join(folder, '__MACOSX'), { recursive: true, force: true })
    const entries = await readdir(folder, { withFileTypes: true })
    const [only, ...others] = entries.filter(({ name }) => !name.startsWith('.'))
    if (!only?.isDirectory() || others.length > 0) return
    // Under another name first: the wrapper may hold something that is called like itself.
    const wrapper = path.join(folder, `.wrapper-${Date.now()}`)
    await rename(path.join(folder, only.name), wrapper)
    await moveEntries(wrapper, folder)
    await rm(wrapper, { recursive: true, force: true })
    hostLog.info(`[Skills] flattenSkillDir: 已扁平化 ${folder} (提升自 ${only.name}/)`)
  } catch (error) {
    hostLog.error(`[Skills] flattenSkillDir 失败 ${folder}:`, (error as Error).message)
  }
}
