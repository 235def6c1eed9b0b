/*
 * Checks file links against the disk: those whose file exists get its full path and lose their
 * pending look, the others become plain text. The workspace folder is asked for once, then the
 * links are checked side by side.
 */
import { element } from '../../../ui/element'
import { _warmUpWorkspaceDirCache, resolveExistingFilePathForLink } from './workspaceFiles'

const UNCHECKED = ':is(a[data-file-path], a[data-dir-path]):not([data-workspace-checked])'

/** Leaves what the link shows, as plain text. */
export const _disableFileLink = (link: Element): void =>
  link.replaceWith(element('span', 'chat-md__file-link--disabled', {}, ...link.childNodes))

async function check(link: HTMLElement, workspaceDir: string | null): Promise<void> {
  // The link may have left the page while the folder was awaited.
  if (!link.isConnected) return
  // Set before the next wait, so that an overlapping run doesn't pick up the same link.
  link.dataset.workspaceChecked = '1'
  const path = link.dataset.dirPath
    ? null
    : await resolveExistingFilePathForLink(link, workspaceDir)
  if (!path) return _disableFileLink(link)
  link.dataset.filePath = path
  link.classList.remove('chat-md__file-link--pending')
}

/** Keeps as links only those whose file exists. */
export async function filterFileLinksToWorkspace(root?: Element | null): Promise<void> {
  const links = [...(root?.querySelectorAll<HTMLElement>(UNCHECKED) ?? [])]
  if (links.length === 0) return
  const workspaceDir = await _warmUpWorkspaceDirCache()
  await Promise.all(links.map((link) => check(link, workspaceDir)))
}
