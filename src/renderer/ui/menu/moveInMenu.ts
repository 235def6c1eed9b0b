/** In a list whose entries hold more than one button, `data-entry` marks the first. */
const ENTRIES = ':is([role^="menuitem"], [role="option"], [data-entry]):not([aria-disabled="true"])'

/** Leads the arrow keys, Home and End from one entry of a menu or list to another. */
export function moveInMenu(event: KeyboardEvent): void {
  // A line to write in among the entries keeps its keys.
  if (event.target instanceof HTMLInputElement) return
  const menu = event.currentTarget as HTMLElement
  const entries = [...menu.querySelectorAll<HTMLElement>(ENTRIES)]
  const at = entries.indexOf(document.activeElement as HTMLElement)
  const next: Record<string, number> = {
    ArrowDown: at + 1,
    ArrowUp: Math.max(at, 0) - 1,
    Home: 0,
    End: -1,
  }
  if (!(event.key in next)) return
  event.preventDefault()
  entries.at(next[event.key]! % entries.length)?.focus()
}
