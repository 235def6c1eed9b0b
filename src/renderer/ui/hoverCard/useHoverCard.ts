import { onScopeDispose } from 'vue'
import type { ObjectDirective } from 'vue'
import { createHoverCard } from './createHoverCard'

/** A directive for a component's template; its value makes what the card shows. */
export function useHoverCard(): ObjectDirective<HTMLElement, () => HTMLElement | undefined> {
  const card = createHoverCard()
  onScopeDispose(card.hide)
  return { mounted: (anchor, { value }) => card.openFor(anchor, value) }
}
