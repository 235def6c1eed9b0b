import { element, symbol } from '../../ui/element'

export type PanelIcon = 'artifact' | 'changes' | 'expand' | 'download' | 'refresh'

declare global {
  interface Window {
    /** Addresses of the panel's own pictures; where one is missing, a symbol stands in. */
    __taskSpaceIcons?: Partial<Record<PanelIcon, string>>
  }
}

export function navIcon(kind: PanelIcon, symbolName: string): Element {
  const address = window.__taskSpaceIcons?.[kind]
  if (!address) return symbol(symbolName)
  return element('img', 'task-space__nav-icon', { src: address, alt: '', 'aria-hidden': 'true' })
}
