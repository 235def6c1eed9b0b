const FOCUSABLE =
  'a[href], :is(button, input, select, textarea):enabled, [tabindex="0"], [contenteditable="true"]'

/** Where the Tab key leads to within an element. */
export const tabStops = (container: HTMLElement): HTMLElement[] =>
  [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (place) => place.tabIndex >= 0 && place.checkVisibility({ visibilityProperty: true }),
  )

/** Whether the key leads out of it from where the focus is. */
export function leavesByTab(container: HTMLElement, { shiftKey }: KeyboardEvent): boolean {
  const current = document.activeElement
  const onward = shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING
  return !tabStops(container).some(
    (place) => current && current.compareDocumentPosition(place) & onward,
  )
}
