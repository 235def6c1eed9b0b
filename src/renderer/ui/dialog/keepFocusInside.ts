import { leavesByTab, tabStops } from '../tabStops'

/** Leads Tab from the last place of a dialog back to its first, and the other way round. */
export function keepFocusInside(event: KeyboardEvent): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return
  const dialog = event.currentTarget as HTMLElement
  if (!leavesByTab(dialog, event)) return
  event.preventDefault()
  tabStops(dialog)
    .at(event.shiftKey ? -1 : 0)
    ?.focus()
}
