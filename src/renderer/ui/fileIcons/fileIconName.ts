/*
 * Picks the kind of icon for a file from its name alone. The name is cut to its last part and
 * lowercased, then looked up whole, and after that by what follows its last dot. Both tables are
 * built once as the module loads, and what neither of them knows becomes 'unknown'.
 */
import { fileNameOf } from '../../../shared/artifactPaths'

const EXTENSIONS = {
  pdf: 'pdf',
  word: 'doc docx dot rtf odt pages',
  excel: 'xls xlsx csv ods numbers tsv',
  ppt: 'ppt pptx key keynote odp',
  image: 'png jpg jpeg gif webp bmp svg ico tiff tif avif heic heif',
  code:
    'c cpp cc h hpp java kt swift go rb py rs php css scss less vue js jsx ts tsx json yaml yml ' +
    'toml sh bash zsh sql lua xml',
  markdown: 'md markdown mdx',
  txt: 'txt log',
  web: 'html htm xhtml url link',
  webvideo: 'mp4 mov avi mkv webm flv m4v wmv 3gp',
  audio: 'mp3 wav flac aac ogg m4a m4b wma opus',
  archive: 'zip rar 7z tar gz tgz bz2 xz zst cab iso',
  diagram: 'drawio dio xmind',
  unknown: '',
}

export type FileIconName = keyof typeof EXTENSIONS

const BY_EXTENSION = new Map(
  Object.entries(EXTENSIONS).flatMap(([icon, extensions]) =>
    extensions.split(' ').map((extension) => [extension, icon as FileIconName]),
  ),
)

const BY_NAME = new Map<string, FileIconName>([
  ['dockerfile', 'code'],
  ['makefile', 'code'],
  ['readme', 'markdown'],
  ['license', 'txt'],
])

/** The last part of a name, path or address. */
function basenameOf(fileName = ''): string {
  const path = fileName.replace(/[?#].*$/s, '')
  return fileNameOf(path) || path
}

export function getFileIconName(fileName?: string): FileIconName {
  const name = basenameOf(fileName).toLowerCase()
  const extension = /\.([^.]+)$/.exec(name)?.[1] ?? ''
  // The whole name goes first, so "README" is markdown, while "README.txt" isn't in that table and
  // goes by its extension to txt.
  return BY_NAME.get(name) ?? BY_EXTENSION.get(extension) ?? 'unknown'
}
