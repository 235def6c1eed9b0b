const SHOWN = '.task-space__tab.is-active, .is-active > .task-space__pill-open'

/** Keys go on from the name of the list or file that shows. */
export const focusShown = (place: ParentNode): void =>
  place.querySelector<HTMLElement>(SHOWN)?.focus({ preventScroll: true })

/** Looks after the focus once a press has been answered, which may have put away what was pressed. */
export function keepFocus(root: HTMLElement): void {
  requestAnimationFrame(() => {
    const place = document.activeElement
    const isLost = place === document.body || (root.contains(place) && !place!.checkVisibility())
    if (isLost && root.isConnected) focusShown(root)
  })
}
