// Installs two versions of a skill in turns, until it is killed. Arguments: home folder, sources.
import { installShell } from '../../src/shell'
import { createFakeShell } from '../../src/shell/fake'
import { saveCreated } from '../../src/main/services/skills/localImport/importSource'
import { recoverSkillFolders } from '../../src/main/services/skills/store/skillFolders'

const [home, ...sources] = process.argv.slice(2)
installShell(createFakeShell({ root: home! }).shell)
recoverSkillFolders()
for (let count = 0; ; count++) {
  const local_path = sources[count % sources.length]!
  const { success, error } = await saveCreated({ skill_slug: 'draw', local_path })
  if (!success) throw new Error(error)
  if (count === 0) console.log('"installing"')
}
