import { element } from '../element'
import { placeAtSide, placeBeside } from '../menu/placePopup'
import './hoverCard.css'

/** Above a chip, where the pointer can move onto the card; or beside a menu's row, out of its way. */
export type HoverCardSide = 'above' | 'beside'

const LINGER_MS = { above: 150, beside: 80 }

/** One card over the page that shows more of what is under the pointer. */
export function createHoverCard(side: HoverCardSide = 'above') {
  let card: HTMLElement | undefined
  let hiding: ReturnType<typeof setTimeout> | undefined

  function hide(): void {
    clearTimeout(hiding)
    card?.remove()
    card = undefined
  }
  function hideSoon(): void {
    clearTimeout(hiding)
    hiding = setTimeout(hide, LINGER_MS[side])
  }
  const stay = () => clearTimeout(hiding)

  function show(anchor: HTMLElement, content: HTMLElement): void {
    hide()
    const shown = element('div', `hover-card hover-card--${side}`, {}, content)
    card = shown
    shown.addEventListener('pointerenter', stay)
    shown.addEventListener('pointerleave', hideSoon)
    document.body.append(shown)

    function place(): void {
      const box = anchor.getBoundingClientRect()
      const size = { width: shown.offsetWidth, height: shown.offsetHeight }
      const room = { width: innerWidth, height: innerHeight }
      const { left, top } =
        side === 'above'
          ? placeBeside(box, size, room, 'above', 'start')
          : placeAtSide(box, size, room)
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
        else hide()
      })
      anchor.addEventListener('pointerleave', hideSoon)
    },
  }
}

export type HoverCard = ReturnType<typeof createHoverCard>
