import { mkdirSync, rmSync } from 'node:fs'
import { homeFolders } from '../services/home/homeFolders'
import { ensureInitFilesCopied } from '../services/home/initFiles'
import { sweepPromptAttachments } from '../services/home/promptAttachmentSweep'
import { ensureGlobalSettingsTemplate } from '../services/home/settingsTemplate'
import { migrateTasksDirIfNeeded } from '../services/home/tasksMigration'
import { hostLog } from '../services/log/hostLog'
import { purgeSkillTrash, recoverSkillFolders } from '../services/skills/store/skillFolders'

/** By then the start no longer needs the disk. */
const TRASH_PURGE_DELAY_MS = 8_000

function tidySkills(): void {
  try {
    recoverSkillFolders()
  } catch (error) {
    hostLog.error('[Skills] 恢复未完成的技能安装失败:', (error as Error).message)
  }
  setTimeout(() => void purgeSkillTrash(), TRASH_PURGE_DELAY_MS).unref()
}

/** Makes sure that the folders in the user's home hold what the agent needs. */
export function prepareHome(): void {
  mkdirSync(homeFolders.skills(), { recursive: true })
  hostLog.info(`[Skills] 技能根目录: ${homeFolders.skills()}`)
  tidySkills()
  try {
    rmSync(homeFolders.skillPreview(), { recursive: true, force: true })
  } catch {
    // Left-over previews do no harm.
  }
  sweepPromptAttachments()
  ensureGlobalSettingsTemplate()
  ensureInitFilesCopied()
  migrateTasksDirIfNeeded()
}
