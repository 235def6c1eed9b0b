import { computed, onMounted, ref, watch } from 'vue'
import { isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { SHOWN_TASK_KEY } from '../../tasks/shownTask'
import { isLoadable } from '../cleaning/isLoadable'
import { buildChatArtifactImageUrl } from './chatArtifactImage'
import { createSandboxImageLoader } from './createSandboxImageLoader'
import { isSvgUrl, isWorkspaceImagePath, mimeFromPath, normalizeImageUrl } from './imageAddress'
import { getImageLoadCache, imageCacheKey, setImageLoadCache } from './imageLoadCache'
import { logImageLoadFailure } from './logImageLoadFailure'
import { ensureSvgIntrinsicSize } from './svgSize'

/** What has none is a file, which was to be read from the workspace. */
const HAS_SCHEME_RE = /^[a-z][\w+.-]*:/i

/** Loads a picture unseen, so that it appears whole. */
async function probe(address: string): Promise<boolean> {
  if (!HAS_SCHEME_RE.test(address) || !isLoadable(address)) return false
  const image = new Image()
  image.src = address
  return image.decode().then(
    () => true,
    () => false,
  )
}

/** Finds what to show for an address that stands in an agent's text. */
export function useChatImage(readUrl: () => string) {
  const state = ref<'loading' | 'shown' | 'failed'>('loading')
  const displayUrl = ref('')
  const target = computed(() => normalizeImageUrl(readUrl()))
  const loader = createSandboxImageLoader({
    readFileBinary: (path, sessionKey) => window.api.sandbox.readFileBinary(path, sessionKey),
  })
  let loadSequence = 0

  async function resolveSandboxImage(path: string, sessionKey: string): Promise<string> {
    const cached = isOfflineCacheTask(sessionKey) && buildChatArtifactImageUrl(sessionKey, path)
    if (cached) return cached
    const image = await loader.load(path, sessionKey || undefined)
    return image ? `data:${mimeFromPath(path)};base64,${image.base64}` : ''
  }

  async function findAddress(url: string, sessionKey: string): Promise<string> {
    const address = isWorkspaceImagePath(url) ? await resolveSandboxImage(url, sessionKey) : url
    return address && isSvgUrl(address) ? ensureSvgIntrinsicSize(address) : address
  }

  async function loadImage(): Promise<void> {
    const sequence = ++loadSequence
    const url = target.value
    const sessionKey = localStorage.getItem(SHOWN_TASK_KEY) ?? ''
    const cacheKey = imageCacheKey(url, isWorkspaceImagePath(url), sessionKey)
    const known = getImageLoadCache(cacheKey)
    state.value = known ? 'shown' : 'loading'
    displayUrl.value = known ?? ''
    if (known) return

    const address = await findAddress(url, sessionKey)
    const isGood = address !== '' && (await probe(address))
    if (sequence !== loadSequence) return
    displayUrl.value = address
    state.value = isGood ? 'shown' : 'failed'
    if (isGood) setImageLoadCache(cacheKey, address)
    else logImageLoadFailure(address || url)
  }

  onMounted(loadImage)
  watch(target, loadImage)
  return { state, displayUrl }
}
