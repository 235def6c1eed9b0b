import { computed, onMounted, ref, watch } from 'vue'
import { isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { isLoadable } from '../cleaning/isLoadable'
import { buildChatArtifactImageUrl } from './chatArtifactImage'
import { createSandboxImageLoader } from './createSandboxImageLoader'
import { isSvgUrl, isWorkspaceImagePath, mimeFromPath, normalizeImageUrl } from './imageAddress'
import { getImageLoadCache, imageCacheKey, setImageLoadCache } from './imageLoadCache'
import { logImageLoadFailure } from './logImageLoadFailure'
import { usePictureSource } from './pictureSource'
import type { PictureSource } from './pictureSource'
import { emptySvg, ensureSvgIntrinsicSize } from './svgSize'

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
  const readSource = usePictureSource()
  let loadSequence = 0

  async function resolveSandboxImage(path: string, source: PictureSource): Promise<string> {
    const { cacheKey, hostKey } = source
    const cached = isOfflineCacheTask(cacheKey) && buildChatArtifactImageUrl(cacheKey, path)
    if (cached) return cached
    const load = (name: string) => loader.load(name, hostKey || undefined)
    // Agents copy names into links as they are, though "%20" is a blank there.
    const written = readUrl().trim()
    const image = (await load(path)) ?? (/%[\da-f]{2}/i.test(written) ? await load(written) : null)
    return image ? `data:${mimeFromPath(path)};base64,${image.base64}` : ''
  }

  async function findAddress(url: string, source: PictureSource): Promise<string> {
    const address = isWorkspaceImagePath(url) ? await resolveSandboxImage(url, source) : url
    return address && isSvgUrl(address) ? ensureSvgIntrinsicSize(address) : address
  }

  async function loadImage(): Promise<void> {
    const sequence = ++loadSequence
    const url = target.value
    const source = readSource()
    const cacheKey = imageCacheKey(url, isWorkspaceImagePath(url), source.cacheKey)
    const known = getImageLoadCache(cacheKey)
    state.value = known ? 'shown' : 'loading'
    displayUrl.value = known ?? ''
    if (known) return

    const address = await findAddress(url, source)
    // While a drawing is tried, the text below it stays where it is.
    const place = emptySvg(address)
    if (place && sequence === loadSequence) {
      displayUrl.value = place
      state.value = 'shown'
    }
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
