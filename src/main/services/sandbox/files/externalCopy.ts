import { mkdirSync, statSync } from 'node:fs'
import path from 'node:path'
import type { FileOutcome } from '../../../../shared/hostServices'
import { getShell } from '../../../../shell'
import { withoutRefused } from '../../system/fileName'
import { normalizeSandboxFilePath } from './sandboxPath'

/** Programs, scripts and launchers: opening one with the system would run it. */
const RUNNABLE = new Set(
  `exe com msi msix msp scr bat cmd ps1 psm1 vbs vbe js jse wsf wsh hta cpl lnk url reg jar pif gadget inf scf
  application appref-ms settingcontent-ms app dmg pkg mpkg command tool workflow action terminal fileloc webloc inetloc
  scpt scptd applescript osascript sh bash zsh csh ksh fish run bin elf desktop appimage deb rpm flatpakref snap
  py pyw pyc pyz rb pl php xpi crx chm iso img vhd vhdx`.split(/\s+/),
)

const RESERVED = /^(con|prn|aux|nul|com\d|lpt\d)$/i

/** A name from the sandbox as a name on this machine: one segment, nothing that a system reads as more. */
export function safeFileName(sandboxPath: string): string {
  const last = normalizeSandboxFilePath(sandboxPath).split(/[/\\]/).pop() ?? ''
  const clean = withoutRefused(last)
    .replace(/[. ]+$/, '')
    .slice(-120)
  if (!clean) return 'file'
  return RESERVED.test(path.parse(clean).name) ? `file-${clean}` : clean
}

export const isRunnable = (fileName: string) =>
  RUNNABLE.has(path.extname(fileName).slice(1).toLowerCase())

/** A program without an extension runs by its right to. */
const isProgram = (file: string) =>
  isRunnable(file) || (!path.extname(file) && (statSync(file).mode & 0o111) !== 0)

/** Opens a document with the system, and only shows where a program lies. */
export async function openFile(file: string): Promise<FileOutcome> {
  const { opener } = getShell()
  if (isProgram(file)) {
    opener.showItemInFolder(file)
    return { success: true }
  }
  const error = await opener.openPath(file)
  return error ? { success: false, error } : { success: true }
}

/** Where a copy goes that another program opens. */
export function externalCopyOf(sandboxPath: string): string {
  const folder = path.join(getShell().paths.temp, 'corvale-sandbox')
  const { name, ext } = path.parse(safeFileName(sandboxPath))
  mkdirSync(folder, { recursive: true })
  return path.join(folder, `${name}-${Date.now()}${ext}`)
}
