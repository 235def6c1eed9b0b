import { paintedAddress } from '../../../../shared/drawings/paintedAddress'
import { isOfflineCacheTask } from '../../../tasks/offlineCacheState'
import { buildChatArtifactUrl, buildSandboxFileUrl } from '../addresses'
import { panel } from '../panel'
import { resolveBeside } from './resolveBeside'
import type { PreviewState } from '../types'

const MEDIA = 'img, audio, video, source'

/** Caches keep a picture by its address: one that was written again has another. */
const addressOf = (state: PreviewState, path: string) =>
  state.copiedAt || isOfflineCacheTask(state.taskId)
    ? buildChatArtifactUrl(state.taskId, path)
    : buildSandboxFileUrl(state.taskId, path, panel().lookupListedFile(state, path)?.mtime)

/** Lets pictures and films that a text names by their path load from beside it. */
export function placePictures(root: ParentNode, state: PreviewState, filePath: string): void {
  for (const media of root.querySelectorAll(MEDIA)) {
    media.removeAttribute('srcset')
    for (const name of ['src', 'poster']) {
      const given = media.getAttribute(name) ?? ''
      const named = resolveBeside(filePath, given)
      const path = named && panel().asListed(state, named)
      if (path) media.setAttribute(name, addressOf(state, path))
      else if (given) media.setAttribute(name, paintedAddress(given))
    }
  }
}
