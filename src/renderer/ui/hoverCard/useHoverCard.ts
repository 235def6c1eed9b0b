import { onScopeDispose } from 'vue'
import type { ObjectDirective } from 'vue'
import { createHoverCard } from './createHoverCard'
import type { HoverCardSide } from './createHoverCard'

type Content = () => HTMLElement | undefined

/** A directive for a component's template; its value makes what the card shows. */
export function useHoverCard(side?: HoverCardSide): ObjectDirective<HTMLElement, Content> {
  const card = createHoverCard(side)
  const contents = new WeakMap<HTMLElement, Content>()
  onScopeDispose(card.hide)
  return {
    mounted(anchor, { value }) {
      contents.set(anchor, value)
      card.openFor(anchor, () => contents.get(anchor)?.())
    },
    updated: (anchor, { value }) => void contents.set(anchor, value),
    // The pointer never leaves what goes from under it.
    beforeUnmount: card.hide,
  }
}
