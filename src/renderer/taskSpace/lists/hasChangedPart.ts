import { fileNameOf } from '../../../shared/artifactPaths'
import { readSandboxFile } from '../files/readSandboxFile'
import type { ListedFile, WorkspaceListing } from '../../conversation/artifacts/workspaceListing'
import { getExtFromPath, isHtmlFile, isMarkdownFile } from '../previews/fileKinds'
import type { PanelState } from '../types'

/** These name further files in their turn. */
const NAMING = ['css', 'js', 'json']

const nameOf = ({ path }: ListedFile) => fileNameOf(path)

/** Whether a text names a file, written out or escaped as in an address. */
const names = (text: string, file: ListedFile) =>
  text.includes(nameOf(file)) || text.includes(encodeURI(nameOf(file)))

/** Whether a file that a shown page loads has changed since the listing before: its style, script or pictures. */
export async function hasChangedPart(
  { taskId, listing, openedAt }: PanelState,
  page: string,
  before: WorkspaceListing | null,
): Promise<boolean> {
  if (!listing || !(isHtmlFile(page) || isMarkdownFile(page))) return false
  const earlier = new Map(before?.files.map(({ path, mtime }) => [path, mtime]))
  // The first listing may come after the change.
  const changed = listing.files.filter(({ path, mtime }) =>
    before ? earlier.get(path) !== mtime : (mtime ?? 0) > openedAt,
  )
  if (changed.length === 0) return false
  const unread = new Set(listing.files.filter(({ path }) => NAMING.includes(getExtFromPath(path))))
  const toRead = [page]
  for (const path of toRead) {
    const { content = '' } = await readSandboxFile(path, taskId)
    if (changed.some((file) => names(content, file))) return true
    for (const file of unread)
      if (names(content, file)) {
        unread.delete(file)
        toRead.push(file.path)
      }
  }
  return false
}
