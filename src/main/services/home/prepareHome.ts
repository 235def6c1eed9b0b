import { mkdirSync, rmSync } from 'node:fs'
import { hostLog } from '../log/hostLog'
import { homeFolders } from './homeFolders'
import { ensureInitFilesCopied } from './initFiles'
import { sweepPromptAttachments } from './promptAttachmentSweep'
import { ensureGlobalSettingsTemplate } from './settingsTemplate'
import { migrateTasksDirIfNeeded } from './tasksMigration'

/** Makes sure that the folders in the user's home hold what the agent needs. */
export function prepareHome(): void {
  mkdirSync(homeFolders.skills(), { recursive: true })
  hostLog.info(`[Skills] 技能根目录: ${homeFolders.skills()}`)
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
