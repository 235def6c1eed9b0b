import { extractZipSafely } from '../install/extractZip'
import { landSkill } from '../install/landSkill'
import { copySkillFolder } from '../store/copySkillFolder'
import { writeSkillMeta } from '../store/skillMeta'
import { readSkillBasicInfoFromMd } from '../store/skillMd'

export interface LocalSource {
  path: string
  isFolder: boolean
}

/** Puts the user's files into the store; the skill counts as the user's own. */
export const landLocalSource = (
  source: LocalSource,
  slug: string,
  origin: string,
  name?: string,
): Promise<void> =>
  landSkill(
    slug,
    (folder) =>
      source.isFolder
        ? copySkillFolder(source.path, folder)
        : extractZipSafely(source.path, folder),
    async (folder) => {
      const own = await readSkillBasicInfoFromMd(folder)
      const fields = { slug, name: name || own.name, version: own.version, source: origin }
      if (!writeSkillMeta(folder, fields)) throw new Error('写入技能元数据失败')
    },
  )
