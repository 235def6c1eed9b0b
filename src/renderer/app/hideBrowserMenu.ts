const TEXT_FIELD = 'input, textarea, [contenteditable]:not([contenteditable="false"])'

/** The browser's own menu speaks of pages that are reloaded and left; it stays where text is copied or pasted. */
export function hideBrowserMenu(): void {
  window.addEventListener('contextmenu', (event) => {
    const place = event.target as Element
    const selection = getSelection()
    const isOnSelection = selection?.type === 'Range' && selection.containsNode(place, true)
    if (!isOnSelection && !place.closest(TEXT_FIELD)) event.preventDefault()
  })
}
