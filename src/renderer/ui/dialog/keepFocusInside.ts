const FOCUSABLE =
  'a[href], :is(button, input, select, textarea):enabled, [tabindex="0"], [contenteditable="true"]'

/** Leads Tab from the last place of a dialog back to its first, and the other way round. */
export function keepFocusInside(event: KeyboardEvent): void {
  if (event.key !== 'Tab') return
  const dialog = event.currentTarget as HTMLElement
  const places = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (place) => place.tabIndex >= 0 && place.checkVisibility({ visibilityProperty: true }),
  )
  const [first, last] = [places[0], places.at(-1)]
  const { activeElement: current } = document
  const isAtEdge = event.shiftKey
    ? current === first || !places.includes(current as HTMLElement)
    : current === last || !last
  if (!isAtEdge) return
  event.preventDefault()
  const next = event.shiftKey ? last : first
  next?.focus()
}
