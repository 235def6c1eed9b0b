/** In the search field above a list, Enter chooses the first entry found, and the arrow leads to it. */
export function searchKeys(event: KeyboardEvent, list: HTMLElement | null): void {
  const first = list?.querySelector('button')
  const { key, target, isComposing } = event
  const isSearching = (target as HTMLInputElement).value.trim() !== ''
  // An input method takes the key for its own.
  if (!first || isComposing || !(key === 'ArrowDown' || (key === 'Enter' && isSearching))) return
  // The key would go on to whatever has the focus next, and break its line there.
  event.preventDefault()
  if (key === 'Enter') first.click()
  else first.focus()
}
