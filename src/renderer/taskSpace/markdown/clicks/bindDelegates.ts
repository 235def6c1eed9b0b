/*
 * Answers clicks on links and copy buttons through listeners on the document, so content inserted
 * later needs no binding of its own. A link click goes to actionFor, which picks an action by
 * address and data attributes; for a file, openFile looks up the path and sends an event up from
 * the message. Flags on window keep a second call from binding twice.
 */
import { _disableFileLink } from '../fileLinks/filterFileLinksToWorkspace'
import {
  _warmUpWorkspaceDirCache,
  resolveExistingFilePathForLink,
} from '../fileLinks/workspaceFiles'
import { copyCodeOnClick } from './copyCode'
import { findAnchor } from './findAnchor'
import { showPaperReadTokenDialog } from './tokenDialog'

const CONTAINERS = '.chat-msg, .chat-container, .qa-display, .chat__code-block'
const ANCHOR_ROOTS = '.chat-msg__text, .chat-msg, .qa-display'
const TOKEN_ADDRESS = '/lumbrook/get-token/'

declare global {
  interface Window {
    __chatCodeCopyBound?: boolean
    __chatLinkClickBound?: boolean
  }
}

async function openFile(link: HTMLElement): Promise<void> {
  // Looked up before the first wait: were the link taken out of the page meanwhile, closest would
  // no longer reach the message.
  const message = link.closest('.chat-msg--ai, .chat-msg')
  // The path is resolved again at the click, since a file may have gone after its link was
  // checked. Without one the link turns into text.
  const path = await resolveExistingFilePathForLink(link, await _warmUpWorkspaceDirCache())
  if (!path) return _disableFileLink(link)
  link.dataset.filePath = path
  const detail = { path, kind: 'artifact', source: 'inline-file-link' }
  message?.dispatchEvent(
    new CustomEvent('chat:open-artifact', { bubbles: true, composed: true, detail }),
  )
}

/** Returns what a click on a link does in the place of the browser's own way. */
function actionFor(link: HTMLElement): (() => void) | undefined {
  const address = link.getAttribute('href') ?? ''
  const { filePath, dirPath } = link.dataset
  // Links made for files have # as their address too, so without the two data checks they would
  // count as anchors with an empty name.
  if (address.startsWith('#') && !filePath && !dirPath)
    return () => {
      const root = link.closest(ANCHOR_ROOTS) ?? document
      findAnchor(root, address.slice(1))?.scrollIntoView({ behavior: 'smooth', block: 'start' })
    }
  if (address.startsWith(TOKEN_ADDRESS)) return showPaperReadTokenDialog
  if (filePath) return () => void openFile(link)
  if (dirPath) return () => _disableFileLink(link)
  if (/^https?:\/\//i.test(address))
    return () =>
      void window.api
        .openExternal(address)
        .catch((error) => console.error('[Markdown] 打开外部链接失败:', error))
  // Other addresses, such as mailto:, stay with the browser, because the listener then returns
  // before preventDefault.
  return undefined
}

export function bindCodeCopyDelegate(): void {
  if (window.__chatCodeCopyBound) return
  window.__chatCodeCopyBound = true
  copyCodeOnClick(document)
}

/** What stands in a file never gets here: its clicks end where it is shown. */
export function bindLinkClickDelegate(): void {
  if (window.__chatLinkClickBound) return
  window.__chatLinkClickBound = true
  document.addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest<HTMLElement>('a')
    const act = link && link.closest(CONTAINERS) ? actionFor(link) : undefined
    if (!act) return
    event.preventDefault()
    act()
  })
}
