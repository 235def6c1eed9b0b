const BURST_END_MS = 800

/** Tells after each burst of scrolling how evenly its frames came. */
export function watchScrolling(element: Element, label: string): void {
  let position = element.scrollTop
  let distance = 0
  let frames = 0
  let maxGap = 0
  let startedAt = 0
  let ending: ReturnType<typeof setTimeout> | undefined

  function countFrames(last: number): void {
    requestAnimationFrame((now) => {
      if (ending === undefined) return
      if (last > 0) {
        frames++
        maxGap = Math.max(maxGap, now - last)
      }
      countFrames(now)
    })
  }

  function report(): void {
    ending = undefined
    const elapsed = performance.now() - startedAt
    const rate = Math.round((frames * 1000) / elapsed)
    const [gap, time, way] = [maxGap, elapsed, distance].map(Math.round)
    console.log(
      `[PerfScroll:${label}] frames=${frames} fps≈${rate} maxGap=${gap}ms elapsed=${time}ms scrollDelta=${way}px`,
    )
  }

  function follow(): void {
    distance += Math.abs(element.scrollTop - position)
    position = element.scrollTop
    if (ending === undefined) {
      ;[frames, maxGap, distance, startedAt] = [0, 0, 0, performance.now()]
      countFrames(0)
    }
    clearTimeout(ending)
    ending = setTimeout(report, BURST_END_MS)
  }
  element.addEventListener('scroll', follow, { passive: true })
}
