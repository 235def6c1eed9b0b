const MARGIN = '200px'
const calls = new Map<Element, () => void>()

// One observer for all cards of a board, which may hold a thousand.
let observer: IntersectionObserver | undefined

function observe(entries: IntersectionObserverEntry[]): void {
  for (const { isIntersecting, target } of entries) {
    if (!isIntersecting) continue
    const call = calls.get(target)
    forget(target)
    call?.()
  }
}

function forget(element: Element): void {
  calls.delete(element)
  observer?.unobserve(element)
}

/** Calls once, as soon as the element is in view or close to it. Returns how to call that off. */
export function whenNear(element: Element, call: () => void): () => void {
  // The board cuts off what lies beyond its edge; `scrollMargin` reaches over that.
  const options = { rootMargin: MARGIN, scrollMargin: MARGIN } as IntersectionObserverInit
  observer ??= new IntersectionObserver(observe, options)
  calls.set(element, call)
  observer.observe(element)
  return () => forget(element)
}
