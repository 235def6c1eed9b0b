/*
 * Shows one card at a time next to a row, appended to the body. Showing replaces the card before
 * it, and hiding can be immediate or slightly delayed. The card and its timer are shared by the
 * three methods, so each menu needs a side card of its own.
 */
import { element, symbol } from '../../../ui/element'
import './sideCard.css'

const WIDTH = 180
const GAP = 8
const HIDE_DELAY_MS = 80

interface CardContent {
  title: string
  caption: string
  /** Each with a check mark. */
  lines: string[]
}

/** A small card beside a menu's row; it never takes the pointer. */
export function createSideCard() {
  let card: HTMLElement | undefined
  let hiding: ReturnType<typeof setTimeout> | undefined

  function hide(): void {
    // Without this, a timer started on leaving one row would close the card just shown for the
    // next.
    clearTimeout(hiding)
    card?.remove()
    card = undefined
  }

  return {
    hide,
    hideSoon(): void {
      clearTimeout(hiding)
      hiding = setTimeout(hide, HIDE_DELAY_MS)
    },
    show(row: HTMLElement, { title, caption, lines }: CardContent): void {
      hide()
      const { top, left, right } = row.getBoundingClientRect()
      // With 800 pixels of window and a row from 500 to 700, 700 + 8 + 180 = 888 doesn't fit, so
      // the card goes left, to 500 - 180 - 8 = 312. It never starts closer to the left edge than
      // the gap.
      const fits = right + GAP + WIDTH <= innerWidth
      const x = fits ? right + GAP : Math.max(GAP, left - WIDTH - GAP)
      card = element(
        'aside',
        'side-card',
        { style: `top: ${top}px; left: ${x}px; width: ${WIDTH}px` },
        element('strong', '', {}, title),
        element('small', '', {}, caption),
        ...lines.map((line) => element('span', '', {}, symbol('check'), line)),
      )
      document.body.append(card)
    },
  }
}
