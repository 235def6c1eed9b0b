import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import type { ImportSourcePick } from '../../../../shared/hostServices'
import { getShell } from '../../../../shell'
import type { OpenDialogOptions } from '../../../../shell'
import { hostLog } from '../../log/hostLog'
import { getSkillServiceConfig } from '../config'
import { parseSkillMd } from '../store/skillMd'
import { findSkillMdText, isZipName } from './findSkillMd'

const ZIP_FILES = [{ name: 'ZIP 压缩包', extensions: ['zip'] }]
const PICK_ZIP: OpenDialogOptions = {
  title: '选择技能压缩包（.zip）',
  filters: ZIP_FILES,
  properties: ['openFile'],
}

function dialogFor(mode: string): OpenDialogOptions {
  if (mode === 'folder') return { title: '选择技能文件夹', properties: ['openDirectory'] }
  // Elsewhere one dialog can't offer both.
  if (mode !== 'any' || process.platform !== 'darwin') return PICK_ZIP
  return {
    title: '选择技能压缩包或文件夹',
    filters: ZIP_FILES,
    properties: ['openFile', 'openDirectory'],
  }
}

/** Of the visible files; a folder that can't be listed counts nothing. */
async function measureFolder(folder: string): Promise<number> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const sizes = entries
    .filter(({ name }) => !name.startsWith('.'))
    .map(async (entry) => {
      const target = path.join(folder, entry.name)
      if (entry.isDirectory()) return measureFolder(target)
      return entry.isFile() ? (await stat(target)).size : 0
    })
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
}

const orTell = <T>(what: string, work: Promise<T>): Promise<T | undefined> =>
  work.catch((error: Error) => {
    hostLog.error(`[Skill] pickImportSource: ${what}: ${error.message}`)
    return undefined
  })

async function inspect(source: string): Promise<ImportSourcePick> {
  const name = path.basename(source)
  try {
    const stats = await stat(source)
    const isDirectory = stats.isDirectory()
    const known = { canceled: false, path: source, name, isDirectory }
    if (!isDirectory && !isZipName(name))
      return { ...known, hasSkillMd: false, error: '只支持 .zip 压缩包或文件夹' }
    const text = await orTell('校验 SKILL.md 异常', findSkillMdText(source, isDirectory))
    const nameCn = text && parseSkillMd(text).skillNameCn
    const size = isDirectory ? await orTell('计算大小失败', measureFolder(source)) : stats.size
    return { ...known, hasSkillMd: text !== undefined, ...(nameCn && { nameCn }), size: size ?? 0 }
  } catch (error) {
    return { canceled: false, error: `无法读取所选路径: ${(error as Error).message}` }
  }
}

/** Lets the user choose what to import, and looks whether it holds a skill. */
export async function pickImportSource(
  request: { mode?: 'folder' | 'zip' | 'any' } = {},
): Promise<ImportSourcePick> {
  const options = dialogFor(request.mode ?? 'any')
  const [source] = await getShell().dialogs.open(options, getSkillServiceConfig().getMainWindow())
  return source ? inspect(source) : { canceled: true }
}
