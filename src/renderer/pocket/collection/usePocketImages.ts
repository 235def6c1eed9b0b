/*
 * Loads a collection of pictures page by page into reactive state, with search, retry and refresh.
 * New pictures come in through addPage, which fetches a page, drops known ids and waits for the
 * shape of each picture before it shows them together. A reload and the end of the scope raise the
 * counter `load`, and a page begun under an older number changes nothing. The first load starts
 * with the call itself, which belongs in an effect scope so that disposal is noticed.
 */
import { onScopeDispose, ref, shallowRef } from 'vue'
import { getInspirationImageDetail, listInspirationImages } from '../backend/inspirationImages'
import { TokenRefused } from '../backend/inspirationRequest'
import type { InspirationImage, PocketDetails } from '../types'
import { loadPicture } from './loadPicture'
import type { PocketPicture } from './loadPicture'

const PAGE_SIZE = 10
const SEARCH_DELAY_MS = 300

/** Pages shift while the user saves further pictures, so that some come again. */
function newOnes(found: InspirationImage[], known: InspirationImage[]): InspirationImage[] {
  const ids = new Set(known.map(({ image_id }) => image_id))
  // Ids become numbers first, so '7' and 7 are the same, and NaN or 0 falls out. Set.add returns
  // the set, which is truthy, so the filter also drops repeats within one page.
  return found
    .map((image) => ({ ...image, image_id: Number(image?.image_id) }))
    .filter(({ image_id }) => image_id > 0 && !ids.has(image_id) && ids.add(image_id))
}

/** The pictures of one account, page by page. `onRefused` is told when its token no longer counts. */
export function usePocketImages(details: PocketDetails, onRefused: () => void) {
  const pictures = shallowRef<PocketPicture[]>([])
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const keyword = ref('')
  const hasMore = ref(false)
  const more = ref<'idle' | 'loading' | 'failed'>('idle')
  /** What earlier loads still bring belongs to another search. */
  let load = 0
  let page = 0
  let total = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function onFailure(error: unknown): void {
    console.error('[InspirationPocket]', error)
    if (error instanceof TokenRefused) onRefused()
  }

  async function renewAddress(id: number): Promise<string | undefined> {
    // onFailure returns undefined, so a failed renewal breaks one picture and not the whole page.
    const detail = await getInspirationImageDetail(id).catch(onFailure)
    if (detail) details.set(id, detail)
    return detail?.image_url
  }

  /** False when something newer has begun meanwhile. */
  async function addPage(): Promise<boolean> {
    const own = load
    const query = { page: page + 1, page_size: PAGE_SIZE }
    const key = keyword.value
    try {
      const found = await listInspirationImages(key ? { ...query, key } : query)
      const added = newOnes(found.images, pictures.value)
      const loaded = await Promise.all(added.map((image) => loadPicture(image, renewAddress)))
      if (own !== load) return false
      pictures.value = [...pictures.value, ...loaded]
      // Counts what the backend sent, not what was new: ten found with nine known still means that
      // another page may follow.
      hasMore.value = found.images.length >= PAGE_SIZE
      // Without a usable total the last one stays for refresh to compare with.
      if (Number.isFinite(found.total)) total = found.total
      // Moves on only after success, so a retry asks for the same page.
      page++
      return true
    } catch (error) {
      if (own === load) throw error
      return false
    }
  }

  async function reload(): Promise<void> {
    clearTimeout(timer)
    load++
    page = 0
    pictures.value = []
    hasMore.value = false
    more.value = 'idle'
    state.value = 'loading'
    try {
      // On false a newer load owns the state and sets it itself.
      if (await addPage()) state.value = 'ready'
    } catch (error) {
      state.value = 'failed'
      onFailure(error)
    }
  }

  async function loadMore(): Promise<void> {
    // 'failed' passes, which is how a page is tried again.
    if (state.value !== 'ready' || !hasMore.value || more.value === 'loading') return
    more.value = 'loading'
    try {
      if (await addPage()) more.value = 'idle'
    } catch (error) {
      more.value = 'failed'
      onFailure(error)
    }
  }

  /** Keeps what is shown, unless pictures have come or gone. */
  async function refresh(): Promise<void> {
    const wasFiltered = keyword.value !== ''
    keyword.value = ''
    if (state.value === 'loading' && !wasFiltered) return
    if (wasFiltered || state.value === 'failed') return reload()
    const own = load
    try {
      const found = await listInspirationImages({ page: 1, page_size: PAGE_SIZE })
      const isSameFirst = Number(found.images[0]?.image_id) === pictures.value[0]?.image_id
      const hasNew = found.images.length > 0 && !isSameFirst
      // A total that fell from 12 to 11 reloads even with the same first picture; a NaN total
      // compares as false and doesn't.
      if (own === load && (hasNew || found.total < total)) await reload()
    } catch (error) {
      onFailure(error)
    }
  }

  function search(text: string): void {
    keyword.value = text
    clearTimeout(timer)
    timer = setTimeout(reload, SEARCH_DELAY_MS)
  }

  void reload()
  onScopeDispose(() => {
    clearTimeout(timer)
    // Makes replies still under way count as outdated.
    load++
  })
  return { pictures, state, keyword, hasMore, more, reload, loadMore, refresh, search }
}
