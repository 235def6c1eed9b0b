import { readdir } from 'node:fs/promises'
import path from 'node:path'
import { readZipText } from '../install/extractZip'
import { hasSkillMd } from '../store/paths'
import { readSkillMdText } from '../store/skillMd'

export const isZipName = (name: string): boolean => /\.zip$/i.test(name)

/** At the top, or in the first folder that has one. */
async function findInFolder(folder: string): Promise<string | undefined> {
  if (hasSkillMd(folder)) return readSkillMdText(folder)
  const entries = await readdir(folder, { withFileTypes: true })
  const inner = entries
    .filter((entry) => entry.isDirectory() && !entry.name.startsWith('.'))
    .map(({ name }) => path.join(folder, name))
    .find(hasSkillMd)
  return inner && readSkillMdText(inner)
}

/** The text of the skill's manifest, wherever packers tend to put it. */
export const findSkillMdText = (source: string, isFolder: boolean): Promise<string | undefined> =>
  isFolder ? findInFolder(source) : readZipText(source, (name) => /(^|\/)skill\.md$/i.test(name))
