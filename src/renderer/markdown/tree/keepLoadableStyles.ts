import { isLoadable } from './isLoadable'

const URL_RE = /url\(\s*["']?([^"')]*)/g

const loadsOnlyAllowed = (value: string) =>
  [...value.matchAll(URL_RE)].every(([, address]) => isLoadable(address!))

/** Drops the declarations that would load what the page may not; the browser has read them, so no spelling hides one. */
export function keepLoadableStyles(element: Element): void {
  const { style } = element as HTMLElement
  if (!style?.cssText.includes('url(')) return
  for (const property of Array.from(style))
    if (!loadsOnlyAllowed(style.getPropertyValue(property))) style.removeProperty(property)
}
