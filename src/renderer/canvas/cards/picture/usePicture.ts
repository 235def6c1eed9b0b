import { useEventListener } from '@vueuse/core'
import { onBeforeUnmount, onMounted, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { ensureSignedUrl, isSignedUrlExpired } from '../../../canvasData/assets/signedUrls'
import { whenNear } from './whenNear'

/** Under which address each picture has been loaded, by the one that its card names. */
const loaded = new Map<string, string>()

const findLoaded = (source: string) => {
  const address = loaded.get(source) ?? ''
  return isSignedUrlExpired(address) ? '' : address
}

interface PictureOptions {
  source: () => string
  area: Readonly<Ref<HTMLElement | null>>
  /** After a failure: answers whether the card gets another address. */
  renew: () => Promise<boolean>
  onLoaded: () => void
}

/** Brings a card's picture once it comes near the view, under an address that still works. */
export function usePicture({ source, area, renew, onLoaded }: PictureOptions) {
  const address = ref(findLoaded(source()))
  /** Each gets an element of its own, which tells how it went even under the former address. */
  const attempt = ref(0)
  /** Idle until it is looked for: only what is waited for moves on the board. */
  const state = ref<'idle' | 'waiting' | 'loaded' | 'failed'>(address.value ? 'loaded' : 'idle')
  let isNear = address.value !== ''
  let forget = () => {}

  async function load(): Promise<void> {
    if (!isNear) return
    state.value = 'waiting'
    const wanted = source()
    if (!wanted) return
    address.value = ''
    attempt.value++
    const signed = await ensureSignedUrl(wanted)
    if (wanted === source()) address.value = signed
  }

  watch(source, load)
  onMounted(() => {
    if (isNear) return
    forget = whenNear(area.value!, () => {
      isNear = true
      void load()
    })
  })
  onBeforeUnmount(() => forget())
  // What failed for want of a network comes once that is back.
  useEventListener(window, 'online', () => {
    if (state.value === 'failed') void load()
  })

  return {
    address,
    attempt,
    state,
    onLoad(): void {
      loaded.set(source(), address.value)
      state.value = 'loaded'
      onLoaded()
    },
    async onError(): Promise<void> {
      const failed = source()
      loaded.delete(failed)
      state.value = 'waiting'
      if (!(await renew()) && failed === source()) state.value = 'failed'
    },
  }
}
