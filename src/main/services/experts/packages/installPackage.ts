import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { recoverFolder, replaceFolder } from '../../../../files/replaceFolder'
import { writeWhole } from '../../../../files/writeWhole'
import { downloadPackage, withoutQuery } from '../../skills/install/downloadPackage'
import { BadPackageError } from '../../skills/install/badPackage'
import { extractZipSafely } from '../../skills/install/extractZip'
import { findManifest, readJsonRecord } from '../discovery/manifest'
import { buildProfile } from './buildProfile'
import { installFolder } from './expertPaths'

const DOWNLOAD_TIMEOUT_MS = 60_000
const INSTALL_META_FILE = '.corvale-install.json'
const INSTALL_LAYOUT_VERSION = 2

/** Lies in the folder of the package, so that both are replaced in one step. */
export interface ExpertInstallMeta {
  version: number
  slug: string
  /** Of the archive. */
  digest: string
  /** Its address without the signature, by which the same package is known again. */
  packageUrl: string
  baseDir: string
  installedAt: string
}

/** Undefined when it isn't there whole. */
export async function findInstalled(
  home: string,
  slug: string,
): Promise<ExpertInstallMeta | undefined> {
  const folder = installFolder(home, slug)
  await recoverFolder(folder).catch(() => {})
  const meta = await readJsonRecord(path.join(folder, INSTALL_META_FILE))
  const isWhole =
    meta?.version === INSTALL_LAYOUT_VERSION &&
    meta.slug === slug &&
    [meta.baseDir, meta.digest, meta.packageUrl].every((part) => typeof part === 'string') &&
    existsSync(meta.baseDir as string)
  return isWhole ? (meta as unknown as ExpertInstallMeta) : undefined
}

async function unpack(home: string, meta: ExpertInstallMeta, archive: string): Promise<void> {
  const folder = installFolder(home, meta.slug)
  await replaceFolder(folder, async (staging) => {
    await extractZipSafely(archive, staging, { refusesLinks: true })
    const found = await findManifest(staging)
    if (!found) throw new BadPackageError('专家包缺少 plugin.json')
    // What has nobody to speak must not take the place of what has.
    await buildProfile(staging, meta.slug)
    const baseDir = path.join(folder, path.relative(staging, found.baseDir))
    const record = JSON.stringify({ ...meta, baseDir }, null, 2)
    await writeFile(path.join(staging, INSTALL_META_FILE), `${record}\n`)
  })
}

export class DownloadFailed extends Error {}

async function download(address: string, file: string): Promise<void> {
  try {
    await downloadPackage(address, file, 'expert', DOWNLOAD_TIMEOUT_MS)
  } catch (error) {
    const { syscall, message } = error as NodeJS.ErrnoException
    throw syscall ? error : new DownloadFailed(message, { cause: error })
  }
}

/** Downloads a package and puts it in the place of an older one; the same archive isn't unpacked again. */
export async function installPackage(
  home: string,
  slug: string,
  address: string,
  known?: ExpertInstallMeta,
): Promise<ExpertInstallMeta> {
  const folder = await mkdtemp(path.join(os.tmpdir(), 'expert-'))
  const archive = path.join(folder, 'package.zip')
  try {
    await download(address, archive)
    const digest = createHash('sha256')
      .update(await readFile(archive))
      .digest('hex')
    const packageUrl = withoutQuery(address)
    if (known?.digest === digest) {
      const meta = { ...known, packageUrl }
      writeWhole(
        path.join(installFolder(home, slug), INSTALL_META_FILE),
        `${JSON.stringify(meta, null, 2)}\n`,
      )
      return meta
    }
    const installedAt = new Date().toISOString()
    const meta = { version: INSTALL_LAYOUT_VERSION, slug, digest, packageUrl, baseDir: '' }
    await unpack(home, { ...meta, installedAt }, archive)
    return (await findInstalled(home, slug))!
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
