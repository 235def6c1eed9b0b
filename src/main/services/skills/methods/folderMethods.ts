/*
 * Reads, opens, edits, renames, removes and uploads the folder of one skill. Methods that take a
 * slug check its form before it becomes part of a path, and answer a bad one with a refusal or
 * null rather than a throw. Editing metadata waits for the slug's turn in the skill queue; reading
 * and opening don't.
 */
import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import type { SkillService } from '../../../../shared/hostServices'
import { hasSlugForm } from '../../../../shared/skills'
import { getShell } from '../../../../shell'
import { hostLog } from '../../log/hostLog'
import { uploadFileToVambo } from '../../storage/uploadFileToVambo'
import { inSkillQueue } from '../skillQueue'
import { findSkillDir, SKILL_MD, skillFolder } from '../store/paths'
import { answering, DONE, invalidSlug, refuse } from './answers'
import { editFrontMatter } from './editFrontMatter'
import type { SkillMdChanges } from './editFrontMatter'
import { renameLocal } from './renameLocal'
import { uninstall } from './uninstall'

/**
 * Runs inside the slug's turn, so the folder is looked up here and not before the wait: work
 * queued earlier may have taken it away.
 */
async function changeSkillMd(slug: string, changes: SkillMdChanges) {
  const folder = findSkillDir(slug)
  if (!folder) return refuse(`技能目录不存在: ${slug}`)
  const file = path.join(folder, SKILL_MD)
  // A folder without SKILL.md is no failure: the edit then starts from empty text.
  const text = existsSync(file) ? await readFile(file, 'utf8') : ''
  writeWhole(file, editFrontMatter(text, changes), { isDocument: true })
  hostLog.info(`[Skill] 本地元数据已更新: ${slug}`)
  return DONE
}

/** What is done with the folder of one skill. */
export const folderMethods = {
  async readSkillMd(slug) {
    // Refusals carry an empty content too, so callers can read the field without testing success
    // first.
    if (!hasSlugForm(slug)) return { ...invalidSlug(slug), content: '' }
    const file = path.join(skillFolder(slug), SKILL_MD)
    try {
      return { success: true, content: await readFile(file, 'utf8') }
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException
      const text = code === 'ENOENT' ? `SKILL.md 不存在: ${slug}` : message
      return { ...refuse(text), content: '' }
    }
  },

  getLocalDir: async (slug) => (hasSlugForm(slug) ? findSkillDir(slug) : null),

  async openFolder(slug) {
    if (!hasSlugForm(slug)) return invalidSlug(slug)
    const folder = findSkillDir(slug)
    if (!folder) return refuse(`技能目录不存在: ${slug}`)
    const failure = await getShell().opener.openPath(folder)
    if (failure) return refuse(failure)
    hostLog.info(`[Skill] 已打开技能目录: ${folder}`)
    return DONE
  },

  async updateLocalMeta({ skill_slug: slug, ...changes }) {
    if (!hasSlugForm(slug)) return invalidSlug(slug)
    return answering('updateLocalMeta', () =>
      inSkillQueue(slug, () => changeSkillMd(slug, changes)),
    )
  },

  renameLocal,
  uninstall,

  // A missing isFolder counts as true, so zipIfFolder is off only when the caller passes false.
  uploadToVambo: ({ localPath, authToken, isFolder, fileName }) =>
    uploadFileToVambo({
      localPath,
      authToken,
      fileName,
      zipIfFolder: isFolder ?? true,
      isPublic: false,
      logTag: '[Skill]',
    }),
} satisfies Partial<SkillService>
