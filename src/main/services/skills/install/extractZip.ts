import { createWriteStream } from 'node:fs'
import { mkdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { Entry, ZipFile } from 'yauzl'
import { decodeText } from '../../../../shared/text/decodeText'
import { BadPackageError } from './badPackage'
import {
  assertSafeName,
  entryName,
  isFolderEntry,
  isLinkEntry,
  RAW_NAMES,
  rightsOf,
} from './zipEntries'

const MIB = 1024 * 1024
export const MAX_PACKAGE_BYTES = 128 * MIB
const MAX_UNPACKED_BYTES = 512 * MIB
const MAX_ENTRIES = 4_000

async function openZip(file: string): Promise<ZipFile> {
  const { openPromise } = await import('yauzl')
  return openPromise(file, RAW_NAMES)
}

/** All entries, once every one of them has been found harmless. */
async function safeEntries(zip: ZipFile): Promise<Entry[]> {
  if (zip.entryCount > MAX_ENTRIES) throw new Error(`zip 条目数超过上限 ${MAX_ENTRIES}`)
  const entries: Entry[] = []
  let bytes = 0
  for await (const entry of zip.eachEntry()) {
    assertSafeName(entryName(entry))
    // Reading fails for an entry that holds more than it says.
    bytes += entry.uncompressedSize
    if (bytes > MAX_UNPACKED_BYTES) throw new Error('zip 解压后体积超过上限 512 MiB')
    entries.push(entry)
  }
  return entries
}

interface ExtractOptions {
  /** Or they are left out. */
  refusesLinks?: boolean
}

async function extractZip(
  file: string,
  folder: string,
  { refusesLinks = false }: ExtractOptions,
): Promise<void> {
  if ((await stat(file)).size > MAX_PACKAGE_BYTES) throw new Error('zip 体积超过上限 128 MiB')
  const zip = await openZip(file)
  try {
    await mkdir(folder, { recursive: true })
    const entries = await safeEntries(zip)
    const link = refusesLinks && entries.find(isLinkEntry)
    if (link) throw new Error(`zip 包含符号链接：${entryName(link)}`)
    for (const entry of entries) {
      const name = entryName(entry)
      const target = path.join(folder, name)
      await mkdir(isFolderEntry(name) ? target : path.dirname(target), { recursive: true })
      if (isFolderEntry(name) || isLinkEntry(entry)) continue
      const content = await zip.openReadStreamPromise(entry)
      await pipeline(content, createWriteStream(target, { mode: rightsOf(entry) }))
    }
  } finally {
    zip.close()
  }
}

/** Unpacks into a new folder; nothing is written when any entry is unsafe, and links are left out. */
export async function extractZipSafely(
  file: string,
  folder: string,
  options: ExtractOptions = {},
): Promise<void> {
  try {
    await extractZip(file, folder, options)
  } catch (error) {
    const { syscall, message } = error as NodeJS.ErrnoException
    // A full disk says nothing about the package.
    throw syscall ? error : new BadPackageError(message)
  }
}

const MAX_MANIFEST_BYTES = 4 * MIB

/** The text of the first file whose name fits; nothing when there is none. */
export async function readZipText(
  file: string,
  fits: (name: string) => boolean,
): Promise<string | undefined> {
  const zip = await openZip(file)
  try {
    for await (const entry of zip.eachEntry()) {
      const name = entryName(entry)
      if (isFolderEntry(name) || !fits(name)) continue
      if (entry.uncompressedSize > MAX_MANIFEST_BYTES) return ''
      const parts: Buffer[] = []
      for await (const part of await zip.openReadStreamPromise(entry)) parts.push(part as Buffer)
      return decodeText(Buffer.concat(parts))
    }
    return undefined
  } finally {
    zip.close()
  }
}
