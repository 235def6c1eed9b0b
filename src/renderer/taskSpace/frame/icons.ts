/*
 * Turns the outlines below into SVG data addresses, publishes them on the window, and builds the
 * panel's icons from them. An address is looked up each time an icon is built, so one built before
 * publishIcons has run falls back to a symbol.
 */
import { element, symbol } from '../../ui/element'

export type PanelIcon = 'artifact' | 'changes' | 'expand' | 'download' | 'refresh'

declare global {
  interface Window {
    /** Addresses of the panel's own pictures; where one is missing, a symbol stands in. */
    __taskSpaceIcons?: Partial<Record<PanelIcon, string>>
  }
}

/** Outlines on 20 by 20 units. */
const OUTLINES: Record<PanelIcon, string> = {
  artifact: 'M3 6.5 10 3l7 3.5v7L10 17l-7-3.5zM3 6.5l7 3.5 7-3.5M10 10v7',
  changes: 'M5 3h7l3.5 3.5V17H5zM10 7v4.5M7.8 9.2h4.4M7.8 13.8h4.4',
  expand: 'M11.8 3.5h4.7v4.7M16.5 3.5l-5 5M8.2 16.5H3.5v-4.7M3.5 16.5l5-5',
  download: 'M10 3.5v9M6.2 8.8 10 12.6l3.8-3.8M3.8 13.5v3h12.4v-3',
  refresh: 'M16 10a6 6 0 1 1-1.8-4.3M16.2 3v3.4h-3.4',
}

/**
 * Escaping keeps the # of the colour from ending the address, and the quotes from ending the
 * url("…") in navIcon.
 */
const draw = (outline: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20" fill="none" stroke="#000" ' +
      `stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round"><path d="${outline}"/></svg>`,
  )}`

export const publishIcons = (): void =>
  void (window.__taskSpaceIcons = Object.fromEntries(
    Object.entries(OUTLINES).map(([kind, outline]) => [kind, draw(outline)]),
  ))

export function navIcon(kind: PanelIcon, symbolName: string): Element {
  const address = window.__taskSpaceIcons?.[kind]
  if (!address) return symbol(symbolName)
  const icon = element('span', 'task-space__nav-icon', { 'aria-hidden': 'true' })
  // A mask takes only the shape from the picture, so the black of its stroke is never seen.
  icon.style.maskImage = `url("${address}")`
  return icon
}
