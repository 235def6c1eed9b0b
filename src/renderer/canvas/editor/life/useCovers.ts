import { onScopeDispose, watch } from 'vue'
import type { Ref } from 'vue'
import { until, useEventListener, useIdle } from '@vueuse/core'
import type { EditorBoard } from '../types'

const FIRST_MS = 2_000
const FIRST_WITH_COVER_MS = 3_000
const LATER_MS = 30_000
const CAPTURE_WATCHDOG_MS = 20_000
const CALM_MS = 1_000

type Reason = 'initial' | 'schedule'

/** Takes the picture by which the list of canvases shows this one: soon after it was opened, and after cards came or went. */
export function useCovers(board: EditorBoard, isShown: Ref<boolean>) {
  const { persist, isLoaded, nodes, edges, element } = board
  let firstTimer = 0
  let laterTimer = 0
  let watchdog = 0
  let isStale = false
  /** Which capture is the running one; 0 for none. One that was given up ends without a trace. */
  let running = 0
  let count = 0
  const { idle, reset } = useIdle(CALM_MS, { events: ['pointermove', 'pointerdown', 'keydown'] })
  // The board lets nobody above it hear of the wheel.
  useEventListener(window, 'wheel', reset, { capture: true, passive: true })

  const release = () => {
    clearTimeout(watchdog)
    running = 0
  }

  async function capture(reason: Reason): Promise<void> {
    // Whatever the user is doing on the board comes first, and is in the picture once it is done.
    await until(idle).toBe(true)
    if (running || !isShown.value || !isLoaded.value) return
    if (!element.value || !nodes.value.length) return
    console.info(`[CanvasEditor] capture start (${reason}) nodes=${nodes.value.length}`)
    const own = (running = ++count)
    watchdog = window.setTimeout(() => {
      console.warn(`[CanvasEditor] capture(${reason}) takes too long and is given up`)
      release()
    }, CAPTURE_WATCHDOG_MS)
    try {
      await persist.captureThumbnail(element.value)
      await persist.flushDirty()
    } catch (error) {
      console.warn(`[CanvasEditor] capture(${reason}) error:`, (error as Error).message)
    }
    if (running === own) release()
  }

  function schedule(): void {
    isStale = true
    if (running || laterTimer) return
    laterTimer = window.setTimeout(() => {
      laterTimer = 0
      if (!isStale) return
      isStale = false
      void capture('schedule')
    }, LATER_MS)
  }

  function stop(): void {
    clearTimeout(firstTimer)
    clearTimeout(laterTimer)
    laterTimer = 0
    isStale = false
    release()
  }

  watch(
    () => isLoaded.value && [nodes.value.length, edges.value.length].join(),
    (counts) => counts && isShown.value && schedule(),
  )
  watch(isShown, (shown) => shown || stop())
  onScopeDispose(stop)

  return {
    captureFirst(hasCover: boolean): void {
      const delay = hasCover ? FIRST_WITH_COVER_MS : FIRST_MS
      console.info(`[CanvasEditor] has_thumbnail=${hasCover} delay=${delay}`)
      firstTimer = window.setTimeout(() => void capture('initial'), delay)
    },
  }
}
