/** Leads the arrow keys, Home and End from one entry of a menu to another. */
export function moveInMenu(event: KeyboardEvent): void {
  const entries = [...(event.currentTarget as HTMLElement).querySelectorAll('button')]
  const at = entries.indexOf(document.activeElement as HTMLButtonElement)
  const next: Record<string, number> = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }
  if (!(event.key in next)) return
  event.preventDefault()
  entries.at(next[event.key]! % entries.length)?.focus()
}
