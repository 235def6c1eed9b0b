import { element } from '../element'
import { placeBeside } from '../menu/placePopup'
import './hoverCard.css'

const LINGER_MS = 150

/** One card over the page that shows more of what is under the pointer. */
export function createHoverCard() {
  let card: HTMLElement | undefined
  let hiding: ReturnType<typeof setTimeout> | undefined

  function hide(): void {
    clearTimeout(hiding)
    card?.remove()
    card = undefined
  }
  /** Leaves time to move from the chip onto the card. */
  function hideSoon(): void {
    clearTimeout(hiding)
    hiding = setTimeout(hide, LINGER_MS)
  }
  const stay = () => clearTimeout(hiding)

  function show(anchor: HTMLElement, content: HTMLElement): void {
    hide()
    const shown = element('div', 'hover-card', {}, content)
    card = shown
    shown.addEventListener('pointerenter', stay)
    shown.addEventListener('pointerleave', hideSoon)
    document.body.append(shown)

    function place(): void {
      const size = { width: shown.offsetWidth, height: shown.offsetHeight }
      const room = { width: innerWidth, height: innerHeight }
      const { left, top } = placeBeside(
        anchor.getBoundingClientRect(),
        size,
        room,
        'above',
        'start',
      )
      Object.assign(shown.style, { left: `${left}px`, top: `${top}px` })
    }
    place()
    // A picture has its size only when it has come.
    content.addEventListener('load', place)
  }

  return {
    hide,
    openFor(anchor: HTMLElement, content: () => HTMLElement | undefined): void {
      anchor.addEventListener('pointerenter', () => {
        const shown = content()
        if (shown) show(anchor, shown)
      })
      anchor.addEventListener('pointerleave', hideSoon)
    },
  }
}

export type HoverCard = ReturnType<typeof createHoverCard>
