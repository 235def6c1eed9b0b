const PREFIX = 'user-content-'

/** Gives a file's ids a prefix, so that none of them poses as a part of the page. */
export function ownIds(root: ParentNode): void {
  for (const element of root.querySelectorAll('[id]')) element.id = PREFIX + element.id
}

export const findById = (root: Element, id: string): Element | null =>
  root.querySelector(`#${CSS.escape(PREFIX + id)}`)

export const idOf = (element: Element): string => element.id.slice(PREFIX.length)
