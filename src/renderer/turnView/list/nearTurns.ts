import { inject, nextTick, onScopeDispose, provide } from 'vue'
import type { InjectionKey, Ref } from 'vue'

/** Leaves most of each frame to scrolling. */
const TASK_BUDGET_MS = 6

type WhenNear = (place: Element, draw: () => void) => void

const WHEN_NEAR: InjectionKey<WhenNear> = Symbol('whenNear')

/** Has turns drawn when they come within a height of the view, a few at a time. */
export function provideNearTurns(list: Readonly<Ref<HTMLElement | null>>): void {
  const draws = new Map<Element, () => void>()
  const near = new Set<Element>()
  let observer: IntersectionObserver | undefined
  let isDrawing = false

  async function drawNear(): Promise<void> {
    const started = performance.now()
    for (const place of near) {
      near.delete(place)
      draws.get(place)?.()
      await nextTick()
      if (performance.now() - started > TASK_BUDGET_MS) break
    }
    isDrawing = false
    scheduleDraw()
  }

  /** Between frames rather than in one, which has layout and paint to do. */
  function scheduleDraw(): void {
    if (isDrawing || near.size === 0) return
    isDrawing = true
    setTimeout(drawNear)
  }

  function handleMoves(entries: IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries)
      if (isIntersecting) near.add(target)
      else near.delete(target)
    scheduleDraw()
  }

  provide(WHEN_NEAR, (place, draw) => {
    observer ??= new IntersectionObserver(handleMoves, { root: list.value, rootMargin: '100% 0px' })
    draws.set(place, () => {
      observer?.unobserve(place)
      draws.delete(place)
      draw()
    })
    observer.observe(place)
  })
  onScopeDispose(() => observer?.disconnect())
}

export const useNearTurns = (): WhenNear => inject(WHEN_NEAR)!
