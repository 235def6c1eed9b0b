const CHECK_MS = 150
const LEAST_MOVE = 4

/** Smoothly, and at once where the system suppresses smooth scrolling. */
export function scrollContainerTo(container: Element, top: number): void {
  const before = container.scrollTop
  container.scrollTo({ top, behavior: 'smooth' })
  setTimeout(() => {
    if (Math.abs(container.scrollTop - before) < LEAST_MOVE) container.scrollTop = top
  }, CHECK_MS)
}
