/*
 * Makes sure that a workspace has a settings file with the default permission mode of the program.
 * A workspace without the file gets a copy of the template if there is one; otherwise the existing
 * content is read and only the mode is set. Failures are logged and not passed on, so the caller
 * goes on without the file.
 */
import { copyFileSync, existsSync, mkdirSync } from 'node:fs'
import path from 'node:path'
import { readKept } from '../../../../files/readKept'
import { writeWhole } from '../../../../files/writeWhole'
import { isRecord } from '../../../../shared/isRecord'
import { homeFolders } from '../../home/homeFolders'
import { CORVALE_DEFAULT_SETTINGS } from '../../home/settingsTemplate'
import { hostLog } from '../../log/hostLog'

const { defaultMode } = CORVALE_DEFAULT_SETTINGS.permissions

function writeSettings(file: string): void {
  const template = homeFolders.settingsTemplate()
  // Only a missing file is replaced by the template, as a copy over an existing one would lose the
  // user's entries.
  if (!existsSync(file) && existsSync(template)) return copyFileSync(template, file)
  const settings = readKept(file, isRecord) ?? {}
  // Anything but an object under permissions is dropped, and the new object then holds defaultMode
  // alone.
  const permissions = isRecord(settings.permissions) ? settings.permissions : {}
  // With the right mode in place the file is not rewritten, which keeps the user's own formatting.
  if (permissions.defaultMode === defaultMode) return
  // The order of the spreads matters: defaultMode comes last and wins, while other keys such as a
  // list of allowed tools are carried over.
  const wanted = { ...settings, permissions: { ...permissions, defaultMode } }
  writeWhole(file, `${JSON.stringify(wanted, null, 2)}\n`)
}

/** The agent's settings in a workspace; what the user has added there stays. */
export function ensureWorkspaceSettings(workspaceDir: string, logTag: string): void {
  const folder = path.join(workspaceDir, '.spindrel')
  try {
    mkdirSync(folder, { recursive: true })
    writeSettings(path.join(folder, 'settings.json'))
  } catch (error) {
    hostLog.warn(`${logTag} settings.json:`, (error as Error).message)
  }
}
