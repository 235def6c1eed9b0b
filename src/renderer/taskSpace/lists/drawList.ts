import { i18n } from '../../i18n'

const drawn = new WeakMap<Element, string>()

/** Leaves a list alone that would look the same: the pointer and the keyboard may be in it. */
export function drawList(list: Element, content: unknown, build: () => Element[]): void {
  const key = JSON.stringify([i18n.global.locale.value, content])
  if (drawn.get(list) === key) return
  drawn.set(list, key)
  list.replaceChildren(...build())
}
