import { getShell } from '../../../shell'
import { parseFileNameW, parseFilenamePlist, parseHDrop, parseUriList } from './pathFormats'

interface Source {
  name: string
  format: string
  parse(data: Buffer): string[]
}

const URI_LIST: Source = { name: 'uri-list', format: 'text/uri-list', parse: parseUriList }

const SOURCES: Partial<Record<NodeJS.Platform, Source[]>> = {
  darwin: [
    { name: 'NSFilenames', format: 'NSFilenamesPboardType', parse: parseFilenamePlist },
    { name: 'file-url', format: 'public.file-url', parse: parseUriList },
    URI_LIST,
  ],
  win32: [
    { name: 'FileNameW', format: 'FileNameW', parse: parseFileNameW },
    { name: 'CF_HDROP', format: 'CF_HDROP', parse: parseHDrop },
    URI_LIST,
  ],
}

async function readSource({ format, parse }: Source): Promise<string[]> {
  try {
    return parse(await getShell().clipboard.read(format))
  } catch {
    return []
  }
}

/** Every path that some format names, each once, and how many each format had. */
export async function readClipboardPaths() {
  const sources = SOURCES[process.platform] ?? [URI_LIST]
  const found = await Promise.all(sources.map(readSource))
  const counts = sources.flatMap(({ name }, index) => {
    const { length } = found[index]!
    return length ? [`${name}:${length}`] : []
  })
  return { summary: counts.join(',') || 'none', candidates: [...new Set(found.flat())] }
}
