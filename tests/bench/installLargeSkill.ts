/*
 * Keeps the machine busy with installations for as long as the caller wants. The archive is
 * written once, then each round saves it under the same slug and writes the baseline of the
 * installed folder. The caller is asked between rounds only, so a round once begun is finished.
 */
import { mkdirSync } from 'node:fs'
import { randomBytes } from 'node:crypto'
import path from 'node:path'
import { writeArchive } from '../../src/main/services/system/writeArchive'
import { saveCreated } from '../../src/main/services/skills/localImport/importSource'
import { writeSkillOriginBaseline } from '../../src/main/services/skills/origin/baseline'
import { skillFolder } from '../../src/main/services/skills/store/paths'

const FILES = 500
const FILE_BYTES = 100_000

/** Installs a package of 50 MB again and again, as the market's are installed, until it is told to stop. */
export async function installLargeSkill(folder: string, shouldStop: () => boolean): Promise<void> {
  const local_path = path.join(folder, 'large.zip')
  mkdirSync(folder, { recursive: true })
  // Random bytes do not compress, so 500 files of 100,000 bytes leave the archive at about 50 MB.
  const content = randomBytes(FILE_BYTES)
  await writeArchive(local_path, (zip) => {
    zip.addBuffer(Buffer.from('# Large'), 'SKILL.md')
    for (let index = 0; index < FILES; index++) zip.addBuffer(content, `${index}.bin`)
  })
  while (!shouldStop()) {
    const { error } = await saveCreated({ skill_slug: 'large', local_path })
    if (error) throw new Error(error)
    await writeSkillOriginBaseline('large', skillFolder('large'))
  }
}
