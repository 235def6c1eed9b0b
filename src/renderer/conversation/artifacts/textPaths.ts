import { fileNameOf, pathOfLink } from '../../../shared/artifactPaths'
import { BASE_ARTIFACT_EXTS, PATH_ARTIFACT_EXTS } from './textPathExtensions'

const QUOTED_RE = /`([^`\r\n]+)`/g
/** Only as the target of a link is a path written with escapes. */
const WORKSPACE_PATH_RE = /(\]\((?:\w+:(?:\/\/)?)?)?(\/workspace\/[^\s"'`，。；：）】>]+)/g
/** Tried only where a word begins: without a blank, Chinese text is one long word. */
const BARE_NAME_RE = new RegExp(
  `(?<![\\w\\u4e00-\\u9fff@%/.\`-])(?:\\./)?[\\w\\u4e00-\\u9fff-]+\\.(?:${BASE_ARTIFACT_EXTS.join('|')})(?!\\w)`,
  'gi',
)

/** Without what the sentence puts around a name. */
const cleanToken = (token: string) =>
  token
    .replace(/^\.\/+/, '')
    .replace(/[),;，。；：）】>"'、]+$/, '')
    .trim()

function isAllowedExt(path: string): boolean {
  const name = fileNameOf(path)
  const dot = name.lastIndexOf('.')
  return (
    dot > 0 && !name.startsWith('.') && PATH_ARTIFACT_EXTS.has(name.slice(dot + 1).toLowerCase())
  )
}

const isFilePath = (token: string) => !/^https?:\/\/|[,，]/i.test(token) && isAllowedExt(token)

/** "海报.pdf" is also found as the end of "设计海报.pdf", where no blank tells words apart. */
function isTailOf(name: string, longer: string): boolean {
  const at = longer.lastIndexOf(name)
  return at > 0 && /[\u4e00-\u9fff]/.test(longer[at - 1]!)
}

/** Of several spellings of one file the longest stays. */
function mergeDuplicateTokens(tokens: Iterable<string>): string[] {
  const left = new Set(tokens)
  for (const token of left) {
    const name = fileNameOf(token).toLowerCase()
    const isRepeated = [...left].some((other) => {
      const otherName = fileNameOf(other).toLowerCase()
      if (other === token) return false
      return otherName === name ? other.length > token.length : isTailOf(name, otherName)
    })
    if (isRepeated) left.delete(token)
  }
  return [...left]
}

/** The files that an answer names, in the order in which they are found. */
export function extractArtifactPathsFromText(text: string): string[] {
  if (!text) return []
  const quoted = [...text.matchAll(QUOTED_RE)].map(([, span]) => cleanToken(span!))
  const paths = [...text.matchAll(WORKSPACE_PATH_RE)].map(([, link, path]) => {
    const token = cleanToken(path!)
    return (link && pathOfLink(token)) || token
  })
  const names = [...text.matchAll(BARE_NAME_RE)].map(([name]) => cleanToken(name))
  return mergeDuplicateTokens([
    ...quoted.filter((span) => !/\s/.test(span) && isFilePath(span)),
    ...paths.filter(isFilePath),
    ...names.filter(Boolean),
  ])
}
