import type { Readable } from 'node:stream'
import type { Entry } from 'yauzl'

export interface BundleFile {
  /** Stays within the folder that the bundle is unpacked into. */
  name: string
  entry: Entry
  read(): Promise<Readable>
}

/** The files of a packed runtime, one after the other. */
export async function* bundleFiles(zipPath: string): AsyncGenerator<BundleFile> {
  const { getFileNameLowLevel, openPromise, validateFileName } = await import('yauzl')
  // Names come as stored, so that an unsafe one can be told.
  const zip = await openPromise(zipPath, { lazyEntries: true, decodeStrings: false })
  try {
    for await (const entry of zip.eachEntry()) {
      const { generalPurposeBitFlag, fileNameRaw, extraFields } = entry
      const name = getFileNameLowLevel(generalPurposeBitFlag, fileNameRaw, extraFields, false)
      if (validateFileName(name)) throw new Error(`运行时压缩包包含非法路径：${name}`)
      if (!name.endsWith('/')) yield { name, entry, read: () => zip.openReadStreamPromise(entry) }
    }
  } finally {
    zip.close()
  }
}
