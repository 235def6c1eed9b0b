/** Leads Tab from the last place of a dialog back to its first, and the other way round. */
export function keepFocusInside(event: KeyboardEvent): void {
  const dialog = event.currentTarget as HTMLElement
  const places = [
    ...dialog.querySelectorAll<HTMLElement>('a[href], :is(button, input):enabled, [tabindex="0"]'),
  ]
  const shown = places.filter((place) => place.checkVisibility())
  const [edge, next] = event.shiftKey ? [shown[0], shown.at(-1)] : [shown.at(-1), shown[0]]
  if (document.activeElement !== edge) return
  event.preventDefault()
  next?.focus()
}
