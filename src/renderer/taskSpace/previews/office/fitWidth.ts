/** Makes a document smaller where it is wider than its place. Returns how to end that. */
export function fitWidth(body: HTMLElement, document: HTMLElement, width: number): () => void {
  const observer = new ResizeObserver(() => {
    const zoom = body.clientWidth / width
    document.style.zoom = zoom < 1 ? String(zoom) : ''
  })
  observer.observe(body)
  return () => observer.disconnect()
}
