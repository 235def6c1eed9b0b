// Every mounted panel.
import type { PanelState } from './types'

/** By the page element that a panel stands in. */
export const instanceMap = new Map<Element, PanelState>()

/** The panel around an element. */
export const findState = (element: Element): PanelState | undefined =>
  [...instanceMap.values()].find(({ root }) => root.contains(element))
