/** Calls back as soon as an element has left its pane, since another preview took its place. */
export function onceGone(element: Element, pane: Element, done: () => void): void {
  const observer = new MutationObserver(() => {
    if (element.isConnected) return
    observer.disconnect()
    done()
  })
  observer.observe(pane, { childList: true })
}
