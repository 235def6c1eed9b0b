import { t } from '../../../i18n'
import { isOverdrawnFile } from '../../../markdown/drawings/isOverdrawn'
import { isSvgUrl } from '../../../markdown/images/imageAddress'
import { isOfflineCacheTask } from '../../../tasks/offlineCacheState'
import { element } from '../../../ui/element'
import { buildChatArtifactUrl, buildSandboxFileUrl } from '../addresses'
import { panel } from '../panel'
import { resolveBeside } from './resolveBeside'
import type { PreviewState } from '../types'

const MEDIA = 'img, audio, video, source'

/** Caches keep a picture by its address: one that was written again has another. */
const addressOf = (state: PreviewState, path: string) =>
  isOfflineCacheTask(state.taskId)
    ? buildChatArtifactUrl(state.taskId, path)
    : buildSandboxFileUrl(state.taskId, path, panel().lookupListedFile(state, path)?.mtime)

/** Shows a drawing once it is known that it doesn't hold up the window. */
async function placeDrawing(media: Element, name: string, address: string): Promise<void> {
  media.removeAttribute(name)
  if (await isOverdrawnFile(address))
    media.replaceWith(element('span', '', {}, t('chat.message.drawingTooComplex')))
  else media.setAttribute(name, address)
}

/** Lets pictures and films that a text names by their path load from beside it. */
export function placePictures(root: ParentNode, state: PreviewState, filePath: string): void {
  for (const media of root.querySelectorAll(MEDIA)) {
    media.removeAttribute('srcset')
    for (const name of ['src', 'poster']) {
      const given = media.getAttribute(name) ?? ''
      const named = resolveBeside(filePath, given)
      const path = named && panel().asListed(state, named)
      const address = path ? addressOf(state, path) : given
      if (isSvgUrl(path ?? given)) void placeDrawing(media, name, address)
      else if (path) media.setAttribute(name, address)
    }
  }
}
