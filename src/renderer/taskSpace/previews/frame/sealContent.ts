const isLink = (node: EventTarget): node is Element =>
  node instanceof Element && node.localName === 'a'

function followLink(event: MouseEvent): void {
  const link = event.composedPath().find(isLink)
  const address = (link?.getAttribute('href') ?? link?.getAttribute('xlink:href'))?.trim()
  if (!link || address === undefined) return
  event.preventDefault()
  const root = link.getRootNode()
  if (address.startsWith('#') && root instanceof ShadowRoot)
    root.getElementById(address.slice(1))?.scrollIntoView({ behavior: 'smooth' })
  else if (/^(?:https?|mailto|tel):/i.test(address))
    void window.api.openExternal(address).catch(() => {})
}

/**
 * For elements that come out of a file: their clicks end here, so that none of them can pose as a
 * button of the program or lead the window away, and nothing is drawn beyond their place.
 */
export function sealContent(element: HTMLElement): void {
  element.classList.add('task-space__file-content')
  for (const type of ['click', 'auxclick'] as const)
    element.addEventListener(type, (event) => {
      event.stopPropagation()
      if (!event.defaultPrevented) followLink(event)
    })
  element.addEventListener('contextmenu', (event) => event.stopPropagation())
}
