const HAS_OWN_MENU =
  'a[href], img, video, audio, input, textarea, [contenteditable]:not([contenteditable="false"])'

/** The browser's own menu speaks of pages that are reloaded and left; it stays where something can be copied, pasted or saved. */
export function hideBrowserMenu(): void {
  window.addEventListener('contextmenu', (event) => {
    const place = event.target as Element
    const selection = getSelection()
    const isOnSelection = selection?.type === 'Range' && selection.containsNode(place, true)
    if (!isOnSelection && !place.closest(HAS_OWN_MENU)) event.preventDefault()
  })
}
