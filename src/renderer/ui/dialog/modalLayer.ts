import { keepFocusInside } from './keepFocusInside'

const OPEN = 'data-modal'
const BEHIND = 'data-behind-modal'
/** Toasts lie above every dialog and are heard beside it. */
const ALWAYS_ABOVE = '.toast-container'

const places = () => [...document.body.children] as HTMLElement[]
const topModal = () => places().findLast((place) => place.hasAttribute(OPEN))

export const isTopModal = (layer: HTMLElement) => topModal() === layer

/** Only what was there before the top dialog is out of reach: menus and captchas come after it. */
function settleReach(): void {
  const all = places()
  const top = all.findLastIndex((place) => place.hasAttribute(OPEN))
  for (const [index, place] of all.entries()) {
    const isBehind = index < top && !place.matches(ALWAYS_ABOVE)
    if (isBehind === place.hasAttribute(BEHIND)) continue
    place.toggleAttribute(BEHIND, isBehind)
    place.inert = isBehind
  }
}

/**
 * Makes a child of the document's body modal: the page behind it is inert, and the focus stays inside
 * until the returned function is called, which gives it back. What is open is read from the document,
 * since the page and the classic scripts share no module.
 */
export function openModalLayer(layer: HTMLElement): () => void {
  const opener = document.activeElement as HTMLElement | null
  // One that was there before may have to rise above what opened since.
  if (document.body.lastElementChild !== layer) document.body.append(layer)
  layer.setAttribute(OPEN, '')
  layer.inert = false
  layer.addEventListener('keydown', keepFocusInside)
  settleReach()

  return function close(): void {
    if (!layer.hasAttribute(OPEN)) return
    const hadFocus = isTopModal(layer)
    layer.removeAttribute(OPEN)
    layer.inert = true
    settleReach()
    if (hadFocus) opener?.focus()
  }
}
