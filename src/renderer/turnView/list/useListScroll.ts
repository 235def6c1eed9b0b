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

/** What the agent can't go on without. */
const findRequest = (turn?: ChatTurn) =>
  turn?.blocks.findLast(
    (block) =>
      (block.type === 'approval' || block.type === 'ask_user') && block.status === 'waiting',
  )?.id

/**
 * A past shows its end. A new turn goes to the top of the view and stays there while it is answered;
 * the view follows the answer only once the user comes to its end.
 */
export function useListScroll({ list, content, turns, sessionKey }: ListPlace) {
  const showScrollToBottom = ref(false)
  /** However short it is, its top can reach the top of the view. */
  const pinnedTurnId = ref<string>()
  let isAutoScrolling = true
  /** The user has scrolled to what they want to read. */
  let isElsewhere = false
  let distanceToBottom = 0
  // Until when the view is held at the end, a turn at the top, and scrolling is the list's own.
  let initialPinUntil = 0
  let turnTopAlignUntil = 0
  let programmaticScrollUntil = 0
  let clickedUntil = 0
  const now = () => performance.now()

  /** Answers whether the distance changed; it doesn't when turns above the view are drawn. */
  function measure(): boolean {
    if (!list.value) return false
    const { scrollHeight, scrollTop, clientHeight } = list.value
    const before = distanceToBottom
    distanceToBottom = scrollHeight - scrollTop - clientHeight
    showScrollToBottom.value = distanceToBottom >= BOTTOM_THRESHOLD
    return Math.abs(distanceToBottom - before) >= 1
  }

  function scrollToBottom(isSmooth = true): void {
    if (!list.value || now() < turnTopAlignUntil) return
    // What is drawn on the way would leave the view short of the end.
    isAutoScrolling = true
    programmaticScrollUntil = now() + (isSmooth ? SMOOTH_SCROLL_MS : INSTANT_SCROLL_MS)
    const behavior = isSmooth ? 'smooth' : 'instant'
    list.value.scrollTo({ top: list.value.scrollHeight, behavior })
  }

  function scrollToTurnTop(turnId: string): void {
    const turn = list.value?.querySelector(`[data-turn-id="${CSS.escape(turnId)}"]`)
    if (!turn || !list.value) return
    programmaticScrollUntil = now() + INSTANT_SCROLL_MS
    const way = turn.getBoundingClientRect().top - list.value.getBoundingClientRect().top
    // A sliver of the turn before would be what the browser keeps in place when heights above change.
    list.value.scrollBy({ top: Math.ceil(way), behavior: 'instant' })
  }

  async function alignLastTurnTop(turnId: string): Promise<void> {
    isAutoScrolling = false
    initialPinUntil = 0
    isElsewhere = false
    pinnedTurnId.value = turnId
    turnTopAlignUntil = now() + TOP_ALIGN_MS
    await nextTick()
    scrollToTurnTop(turnId)
  }

  async function pinBottom(): Promise<void> {
    isElsewhere = false
    pinnedTurnId.value = undefined
    initialPinUntil = now() + BOTTOM_PIN_MS
    await nextTick()
    scrollToBottom(false)
  }

  function handleScroll(): void {
    if (!measure() || now() < programmaticScrollUntil) return
    isElsewhere = distanceToBottom >= BOTTOM_THRESHOLD
    if (distanceToBottom < PIN_BOTTOM_THRESHOLD) isAutoScrolling = true
    else if (distanceToBottom >= BOTTOM_THRESHOLD) isAutoScrolling = false
  }

  /** Comes before any scrolling, so that nothing pulls the view back. */
  function handleUserScrollIntent(deltaY: number): void {
    if (deltaY < 0) {
      isAutoScrolling = false
      isElsewhere = true
      programmaticScrollUntil = initialPinUntil = turnTopAlignUntil = 0
    } else if (deltaY > 0 && distanceToBottom < BOTTOM_THRESHOLD) isAutoScrolling = true
  }

  function handleClick(): void {
    initialPinUntil = 0
    clickedUntil = now() + CLICK_MS
  }

  function handleSizeChange(): void {
    measure()
    if (now() < initialPinUntil) scrollToBottom(false)
    else if (pinnedTurnId.value && now() < turnTopAlignUntil) scrollToTurnTop(pinnedTurnId.value)
    // What the user opens stays where it is.
    else if (now() < clickedUntil) isAutoScrolling &&= distanceToBottom < BOTTOM_THRESHOLD
    else if (isAutoScrolling) scrollToBottom(false)
  }

  function handleNewTurns(count: number, countBefore: number): void {
    const last = turns().at(-1)
    if (!last || count <= countBefore) return
    if (!last.isHistory) void alignLastTurnTop(last.id)
    else if (countBefore === 0) void pinBottom()
    else if (isAutoScrolling) void nextTick(() => scrollToBottom(false))
  }

  function showRequest(): void {
    measure()
    if (isElsewhere || distanceToBottom < PIN_BOTTOM_THRESHOLD) return
    turnTopAlignUntil = 0
    scrollToBottom(false)
  }

  function showOtherSession(): void {
    turnTopAlignUntil = 0
    void pinBottom()
  }

  onMounted(() => {
    const last = turns().at(-1)
    if (last?.status === 'streaming') void alignLastTurnTop(last.id)
    else if (last) void pinBottom()
  })
  watch([sessionKey, () => turns().length] as const, ([key, count], [keyBefore, countBefore]) => {
    if (key && key !== keyBefore) showOtherSession()
    else handleNewTurns(count, countBefore)
  })
  watch(
    () => findRequest(turns().at(-1)),
    (request) => request && showRequest(),
    { flush: 'post' },
  )
  useResizeObserver([list, content], handleSizeChange)
  useScrollIntent(list, handleUserScrollIntent)
  useEventListener(list, 'scroll', handleScroll, { passive: true })
  useEventListener(list, 'click', handleClick, { capture: true })

  return { showScrollToBottom, pinnedTurnId, scrollToBottom }
}
