import { useEventListener, useResizeObserver } from '@vueuse/core'
import { nextTick, onMounted, ref, watch } from 'vue'
import type { Ref } from 'vue'
import type { ChatTurn } from '../../conversation/chatTurn'
import { useScrollIntent } from './useScrollIntent'

const BOTTOM_THRESHOLD = 120
const PIN_BOTTOM_THRESHOLD = 4
const BOTTOM_PIN_MS = 1500
const TOP_ALIGN_MS = 1000
const SMOOTH_SCROLL_MS = 500
const INSTANT_SCROLL_MS = 200
/** What a click opens has its size by then. */
const CLICK_MS = 300

interface ListPlace {
  /** What scrolls, and what is in it. */
  list: Readonly<Ref<HTMLElement | null>>
  content: Readonly<Ref<HTMLElement | null>>
  turns(): ChatTurn[]
  sessionKey(): string | undefined
}

/**
 * A past shows its end. A new turn goes to the top of the view and stays there while it is answered;
 * the view follows the answer only once the user comes to its end.
 */
export function useListScroll({ list, content, turns, sessionKey }: ListPlace) {
  const showScrollToBottom = ref(false)
  /** Room below the last turn, so that a short one reaches the top of the view. */
  const bottomSpacerHeight = ref(0)
  let isAutoScrolling = true
  let pinnedTurnId: string | undefined
  // Until when the view is held at the end, a turn at the top, and scrolling is the list's own.
  let initialPinUntil = 0
  let turnTopAlignUntil = 0
  let programmaticScrollUntil = 0
  let clickedUntil = 0

  const now = () => performance.now()
  const distanceToBottom = () =>
    list.value ? list.value.scrollHeight - list.value.scrollTop - list.value.clientHeight : 0

  function scrollToBottom(isSmooth = true): void {
    if (!list.value || now() < turnTopAlignUntil) return
    programmaticScrollUntil = now() + (isSmooth ? SMOOTH_SCROLL_MS : INSTANT_SCROLL_MS)
    const behavior = isSmooth ? 'smooth' : 'instant'
    list.value.scrollTo({ top: list.value.scrollHeight, behavior })
  }

  /** From the beginning of what scrolls. */
  function topOfTurn(turnId: string): number | undefined {
    const turn = list.value?.querySelector(`[data-turn-id="${CSS.escape(turnId)}"]`)
    if (!turn || !list.value) return undefined
    const { top } = list.value.getBoundingClientRect()
    return list.value.scrollTop + turn.getBoundingClientRect().top - top
  }

  function updateBottomSpacer(): void {
    const top = pinnedTurnId && topOfTurn(pinnedTurnId)
    if (typeof top !== 'number') {
      pinnedTurnId = undefined
      bottomSpacerHeight.value = 0
      return
    }
    const { scrollHeight, clientHeight } = list.value!
    const below = scrollHeight - bottomSpacerHeight.value - top
    bottomSpacerHeight.value = Math.max(0, Math.ceil(clientHeight - below))
  }

  function scrollToTurnTop(turnId: string): void {
    const top = topOfTurn(turnId)
    if (top === undefined) return
    programmaticScrollUntil = now() + INSTANT_SCROLL_MS
    list.value!.scrollTo({ top, behavior: 'instant' })
  }

  async function alignLastTurnTop(turnId: string): Promise<void> {
    isAutoScrolling = false
    initialPinUntil = 0
    pinnedTurnId = turnId
    turnTopAlignUntil = now() + TOP_ALIGN_MS
    await nextTick()
    updateBottomSpacer()
    await nextTick()
    scrollToTurnTop(turnId)
  }

  async function pinBottom(): Promise<void> {
    pinnedTurnId = undefined
    bottomSpacerHeight.value = 0
    initialPinUntil = now() + BOTTOM_PIN_MS
    await nextTick()
    scrollToBottom(false)
  }

  function resetScrollState(): void {
    list.value?.scrollTo({ top: 0, behavior: 'instant' })
    showScrollToBottom.value = false
    isAutoScrolling = true
    turnTopAlignUntil = programmaticScrollUntil = 0
  }

  function judgeDistance(): void {
    const distance = distanceToBottom()
    if (distance < PIN_BOTTOM_THRESHOLD) isAutoScrolling = true
    else if (distance >= BOTTOM_THRESHOLD) isAutoScrolling = false
  }

  function handleScroll(): void {
    showScrollToBottom.value = distanceToBottom() >= BOTTOM_THRESHOLD
    if (now() >= programmaticScrollUntil) judgeDistance()
  }

  /** Comes before any scrolling, so that nothing pulls the view back. */
  function handleUserScrollIntent(deltaY: number): void {
    if (deltaY < 0) {
      isAutoScrolling = false
      programmaticScrollUntil = initialPinUntil = turnTopAlignUntil = 0
    } else if (deltaY > 0 && distanceToBottom() < BOTTOM_THRESHOLD) isAutoScrolling = true
  }

  function handleClick(): void {
    initialPinUntil = 0
    clickedUntil = now() + CLICK_MS
  }

  function handleSizeChange(): void {
    showScrollToBottom.value = distanceToBottom() >= BOTTOM_THRESHOLD
    if (now() < initialPinUntil) return scrollToBottom(false)
    if (pinnedTurnId) requestAnimationFrame(followPinnedTurn)
    // What the user opens stays where it is.
    if (now() < clickedUntil) judgeDistance()
    else if (isAutoScrolling) scrollToBottom(false)
  }

  /** In a frame of its own, since the spacer changes the size again. */
  function followPinnedTurn(): void {
    updateBottomSpacer()
    if (pinnedTurnId && now() < turnTopAlignUntil)
      void nextTick(() => pinnedTurnId && scrollToTurnTop(pinnedTurnId))
  }

  function handleNewTurns(count: number, countBefore: number): void {
    const last = turns().at(-1)
    if (!last || count <= countBefore) return
    if (!last.isHistory) void alignLastTurnTop(last.id)
    else if (countBefore === 0) void pinBottom()
    else if (isAutoScrolling) void nextTick(() => scrollToBottom(false))
  }

  onMounted(() => {
    const last = turns().at(-1)
    if (last?.status === 'streaming') void alignLastTurnTop(last.id)
    else if (last) void pinBottom()
  })
  watch([sessionKey, () => turns().length] as const, ([key, count], [keyBefore, countBefore]) => {
    if (!key || key === keyBefore) return handleNewTurns(count, countBefore)
    resetScrollState()
    void pinBottom()
  })
  useResizeObserver([list, content], handleSizeChange)

  useScrollIntent(list, handleUserScrollIntent)
  useEventListener(list, 'scroll', handleScroll, { passive: true })
  useEventListener(list, 'click', handleClick, { capture: true })

  return { showScrollToBottom, bottomSpacerHeight, scrollToBottom }
}
