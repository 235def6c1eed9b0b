/*
 * Records what an official skill looks like: a digest of SKILL.md and a name in its metadata, and
 * a manifest of its files beside them. Later checks for user changes compare against these.
 * writeSkillOriginBaseline takes the whole picture, while ensureSkillOriginBaseline adds the parts
 * that are missing. Both run through quietly, so a failure is logged and doesn't stop the install
 * or list that asked.
 */
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import path from 'node:path'
import { hostLog } from '../../log/hostLog'
import { SKILL_ORIGIN_FILE } from '../store/paths'
import { invalidateSkillMetaCache, patchMetaFile, readMetaFile } from '../store/skillMeta'
import { readSkillBasicInfoFromMd, readSkillMdText } from '../store/skillMd'
import { computeSkillTreeManifest, writeOriginManifest } from './originManifest'

/** Sources of skills that the makers publish. */
export const OFFICIAL_INSTALL_SOURCES: readonly string[] = ['preset', 'url', 'rizezevi']

/**
 * Empty text gives an empty string, not the SHA-1 of nothing, so callers can take it as no digest.
 */
export const computeSkillMdDigest = (text: string): string =>
  text && createHash('sha1').update(text, 'utf8').digest('hex')

const quietly = async (what: string, run: () => Promise<void>): Promise<void> => {
  try {
    await run()
  } catch (error) {
    hostLog.error(`[Skill] ${what}:`, (error as Error).message)
  }
}

/**
 * Gives the number of files recorded, 0 if there were none to read.
 */
async function recordTree(folder: string): Promise<number> {
  const manifest = await computeSkillTreeManifest(folder)
  if (manifest) writeOriginManifest(folder, manifest)
  return Object.keys(manifest?.files ?? {}).length
}

/** Remembers what a skill is like, to tell later whether the user has changed it. */
export const writeSkillOriginBaseline = (slug: string, folder: string, name?: string) =>
  quietly(`writeSkillOriginBaseline 失败 ${slug}`, async () => {
    const digest = computeSkillMdDigest(await readSkillMdText(folder))
    if (!digest) return
    // The name that lists show may come with the package.
    const shownName = name || readMetaFile(folder)?.name
    // Follows skillDisplayName: metadata, SKILL.md, then slug. Another order could make an
    // untouched skill look renamed.
    const originName = shownName || (await readSkillBasicInfoFromMd(folder)).name || slug
    const isRecorded = patchMetaFile(folder, {
      origin_skill_md_sha: digest,
      origin_name: originName,
    })
    if (!isRecorded) return hostLog.error(`[Skill] 内容基线写入失败: ${slug}`)
    // The patch is made by folder, the cache is kept by slug; without this, readers could get
    // metadata that lacks the new fields.
    invalidateSkillMetaCache(slug)
    const count = await recordTree(folder)
    hostLog.info(`[Skill] 已记录官方内容基线: ${slug}（${count} 个文件）`)
  })

/** For skills from before there were baselines: what they are like now is taken for the original. */
export const ensureSkillOriginBaseline = (slug: string, folder: string) =>
  quietly(`ensureSkillOriginBaseline 失败 ${slug}`, async () => {
    const meta = readMetaFile(folder) ?? {}
    const ownName = typeof meta.name === 'string' ? meta.name : ''
    if (!meta.origin_skill_md_sha) return writeSkillOriginBaseline(slug, folder, ownName)
    // From here on the digest stays as it was: taking it anew would hide what the user has changed
    // since.
    const hasName = typeof meta.origin_name === 'string'
    const hasManifest = existsSync(path.join(folder, SKILL_ORIGIN_FILE))
    if (hasName && hasManifest) return
    if (!hasName) {
      const name = ownName || (await readSkillBasicInfoFromMd(folder)).name || slug
      patchMetaFile(folder, { origin_name: name })
      invalidateSkillMetaCache(slug)
    }
    if (!hasManifest) await recordTree(folder)
    hostLog.info(`[Skill] 已补齐官方内容基线: ${slug}`)
  })
