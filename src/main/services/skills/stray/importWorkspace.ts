import { writeFile } from 'node:fs/promises'
import path from 'node:path'
import type {
  StraySkillCandidate,
  StraySkillImport,
  StraySkillSkip,
} from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'
import { inSkillQueue } from '../skillQueue'
import { copySkillFolder } from '../store/copySkillFolder'
import { findSkillDir, SKILL_META_FILE } from '../store/paths'
import { replaceSkillDir } from '../store/skillFolders'
import { hasWrittenSkillMd, scanWorkspace } from './scanWorkspace'
import type { StrayScan } from './scanWorkspace'

const LEFT_OUT = ['node_modules', '.git']

class NoSkillMdError extends Error {}

async function copyCandidate(candidate: StraySkillCandidate, folder: string): Promise<void> {
  await copySkillFolder(candidate.dir, folder, (name) => !LEFT_OUT.includes(name))
  if (!(await hasWrittenSkillMd(folder))) throw new NoSkillMdError('复制后没有 SKILL.md')
  const meta = {
    enabled: true,
    installed_at: Date.now(),
    source: 'stray-import',
    ...(candidate.name && { name: candidate.name }),
    imported_from: candidate.relativeDir,
  }
  await writeFile(path.join(folder, SKILL_META_FILE), `${JSON.stringify(meta, null, 2)}\n`)
}

/** Nothing when it has been taken in. */
async function takeIn(candidate: StraySkillCandidate): Promise<StraySkillSkip | undefined> {
  const { slug, relativeDir } = candidate
  if (findSkillDir(slug)) return { slug, reason: 'exists' }
  try {
    await replaceSkillDir(slug, (folder) => copyCandidate(candidate, folder))
    hostLog.info(`[Skills] 自动收录 ${slug} ← ${relativeDir}`)
    return undefined
  } catch (error) {
    const { message } = error as Error
    hostLog.error(`[Skills] 收录失败 ${slug}：${message}`)
    return error instanceof NoSkillMdError
      ? { slug, reason: 'invalid' }
      : { slug, reason: 'failed', detail: message }
  }
}

/** Takes the skills of a workspace into the store, never over one that is there. */
export async function importWorkspace(
  scan: StrayScan,
  slugs?: string[],
): Promise<StraySkillImport> {
  const candidates = await scanWorkspace(scan)
  const result: StraySkillImport = { imported: [], skipped: [], candidates }
  for (const candidate of candidates) {
    const { slug } = candidate
    if (slugs?.length && !slugs.includes(slug)) continue
    const skip = await inSkillQueue(slug, () => takeIn(candidate))
    if (skip) result.skipped.push(skip)
    else result.imported.push(slug)
  }
  return result
}
