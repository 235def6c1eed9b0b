const FOCUSABLE =
  'a[href], :is(button, input, select, textarea):enabled, [tabindex="0"], [contenteditable="true"]'

/** Leads Tab from the last place of a dialog back to its first, and the other way round. */
export function keepFocusInside(event: KeyboardEvent): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return
  const dialog = event.currentTarget as HTMLElement
  const places = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (place) => place.tabIndex >= 0 && place.checkVisibility({ visibilityProperty: true }),
  )
  const current = document.activeElement
  const onward = event.shiftKey
    ? Node.DOCUMENT_POSITION_PRECEDING
    : Node.DOCUMENT_POSITION_FOLLOWING
  const isLast = !places.some((place) => current && current.compareDocumentPosition(place) & onward)
  if (!isLast) return
  event.preventDefault()
  places.at(event.shiftKey ? -1 : 0)?.focus()
}
