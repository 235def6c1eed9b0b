import { stat } from 'node:fs/promises'
import path from 'node:path'
import type { SkillFileSelection } from '../../../../shared/hostServices'
import { getShell } from '../../../../shell'
import type { OpenDialogOptions } from '../../../../shell'
import { getSkillServiceConfig } from '../config'
import { readZipText } from '../install/extractZip'
import { hasSkillMd } from '../store/paths'
import { parseSkillMd, readSkillMdText } from '../store/skillMd'

const PICTURES = ['png', 'jpg', 'jpeg', 'webp', 'gif', 'svg']

function dialogFor(type: string): OpenDialogOptions {
  if (type === 'folder') return { title: '选择 Skill 文件夹', properties: ['openDirectory'] }
  if (type === 'image')
    return {
      title: '选择头像图片',
      filters: [{ name: '图片', extensions: PICTURES }],
      properties: ['openFile'],
    }
  const isAny = type === 'any'
  return {
    title: isAny ? '选择 Skill 文件夹或 zip 文件' : '选择 Skill zip 文件',
    filters: [{ name: 'ZIP 文件', extensions: ['zip'] }],
    properties:
      isAny && process.platform === 'darwin' ? ['openFile', 'openDirectory'] : ['openFile'],
  }
}

/** Exactly named, and at most one folder deep. */
async function readManifest(source: string): Promise<string | undefined> {
  if ((await stat(source)).isDirectory())
    return hasSkillMd(source) ? readSkillMdText(source) : undefined
  return readZipText(source, (name) => /^([^/]+\/)?SKILL\.md$/.test(name))
}

/** Lets the user choose a skill or its picture. */
export async function selectFile(request: { type: string }): Promise<SkillFileSelection> {
  const { type } = request
  const [source] = await getShell().dialogs.open(
    dialogFor(type),
    getSkillServiceConfig().getMainWindow(),
  )
  if (!source) return { path: '', name: '' }
  const chosen = { path: source, name: path.basename(source) }
  if (type === 'image') return chosen
  const text = await readManifest(source).catch(() => undefined)
  return { ...chosen, hasSkillMd: text !== undefined, ...(text && parseSkillMd(text)) }
}
