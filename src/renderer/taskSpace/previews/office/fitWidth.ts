/** Makes a document smaller where it is wider than its place. */
export function fitWidth(body: HTMLElement, document: HTMLElement, width: number) {
  let widest = width
  let room = Infinity
  function fit(): void {
    const zoom = room / widest
    document.style.zoom = zoom < 1 ? String(zoom) : ''
  }
  const observer = new ResizeObserver(([place]) => {
    room = place!.contentRect.width
    fit()
  })
  observer.observe(body)
  return {
    /** For a part that came later. */
    widen(to: number): void {
      if (to <= widest) return
      widest = to
      fit()
    },
    end: () => observer.disconnect(),
  }
}
