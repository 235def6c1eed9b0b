/**
 * Finds the files and folders that a text names, as stretches from start up to but not including
 * end, so callers can cut the text there. The patterns propose candidates by shape; code after
 * them refuses web addresses, unlisted file endings and prose that merely has slashes. A text
 * above the length limit yields no matches.
 */
export interface PathMatch {
  start: number
  end: number
  match: string
}

export interface FilePathMatch extends PathMatch {
  /** In lower case. */
  ext: string
}

/**
 * Endings are in lower case, so callers lower theirs first. One-letter ones such as c count in
 * hasFileExt alone, because the file pattern asks for two characters or more.
 */
const FILE_PATH_EXTS = new Set(
  `jpg jpeg png gif webp svg bmp ico excalidraw drawio dio mp4 webm ogv mp3 wav ogg aac pdf docx doc md
  txt rtf xlsx xls csv tsv pptx ppt html htm py js ts jsx tsx vue css scss less java c cpp h hpp cs go
  rs rb php sh bash zsh bat ps1 sql r lua swift kt scala dart json yaml yml toml xml ini env conf cfg
  ipynb zip tar gz log`.split(/\s+/),
)

/**
 * Goes inside a character class, hence the escaped brackets.
 */
const EDGE = '\\s,;:!?)}\\]>(\\[\'"。，；：！？、）】」》（【'
/** What looks like a path, longer names tried first. No part of it can be read in two ways. */
const FILE_PATH_REGEX = new RegExp(
  `(?<=^|[${EDGE}/])(?:\\.{1,2}/)?(?:[\\p{L}\\p{N}_.~-]+/)*[\\p{L}\\p{N}_][\\p{L}\\p{N}_.-]*` +
    `\\.([a-z\\d]{2,12})(?=$|[${EDGE}])`,
  'giu',
)
/**
 * Asks for two closed segments after the first slash: /a/b/ and /a/b/c fit, /a/b doesn't. The
 * Windows pattern is content with one after the drive.
 */
const DIR_PATH_REGEX_UNIX = /\/(?:[^\s/\\]+\/){2,}(?:[^\s/\\]+\/?)?/g
const DIR_PATH_REGEX_WIN = /[a-z]:[/\\](?:[^\s/\\]+[/\\])+(?:[^\s/\\]+[/\\]?)?/gi
const PROSE_RE = /[，。；：！？、（）【】「」《》"'—…·]/
/** Longer runs without a blank are data, not prose that names files. */
const MAX_LENGTH = 20_000

/**
 * Without the check for a dot, the bare word md would pass, as lastIndexOf gives -1 and the slice
 * then starts at 0.
 */
export const hasFileExt = (path: string): boolean =>
  path.includes('.') && FILE_PATH_EXTS.has(path.slice(path.lastIndexOf('.') + 1).toLowerCase())

/**
 * Takes any short ending of the last segment, listed or not, so v1.2/readme fails.
 */
export const looksLikeFilePath = (path: string): boolean =>
  /\.[a-z\d]{1,12}$/i.test(path.split(/[/\\]/).pop() ?? '')

/** The files that a text names, web addresses aside. */
export function findFilePathMatches(text: string): FilePathMatch[] {
  if (text.length > MAX_LENGTH) return []
  const matches: FilePathMatch[] = []
  for (const found of text.matchAll(FILE_PATH_REGEX)) {
    const ext = found[1]!.toLowerCase()
    const { index } = found
    if (!FILE_PATH_EXTS.has(ext) || text.slice(Math.max(0, index - 10), index).includes('://'))
      continue
    // The pattern leaves a leading slash outside its match. For /Users/x/test.pptx it matches from
    // 1, and the slash is put back by starting at 0.
    const isAbsolute = text[index - 1] === '/' && !found[0].startsWith('.')
    const match = isAbsolute ? `/${found[0]}` : found[0]
    matches.push({
      start: isAbsolute ? index - 1 : index,
      end: index + found[0].length,
      match,
      ext,
    })
  }
  return matches
}

function isDirectory(text: string, index: number, match: string): boolean {
  const segments = match.split(/[/\\]/).filter(Boolean)
  return (
    !/https?:\/?$/i.test(text.slice(Math.max(0, index - 8), index).trim()) &&
    segments.length >= 2 &&
    segments.some((segment) => /[a-z\d]/i.test(segment)) &&
    !segments.some((segment) => PROSE_RE.test(segment))
  )
}

export function findDirPathMatches(text: string): PathMatch[] {
  if (text.length > MAX_LENGTH) return []
  // Unix matches come before Windows ones, so the result need not follow the order of the text.
  const found = [...text.matchAll(DIR_PATH_REGEX_UNIX), ...text.matchAll(DIR_PATH_REGEX_WIN)]
  const matches = found
    .filter(({ index, 0: match }) => isDirectory(text, index, match))
    .map(({ index, 0: match }) => ({ start: index, end: index + match.length, match }))
  return matches.filter(
    ({ start, end }, at) =>
      matches.findIndex((other) => other.start === start && other.end === end) === at,
  )
}
