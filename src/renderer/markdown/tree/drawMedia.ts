import { h } from 'vue'
import type { VNode } from 'vue'
import { isLoadable } from '../cleaning/isLoadable'

/** A film or sound that the page can't play is offered as a link, which opens it where it can be. */
export function drawMedia(element: Element): VNode | undefined {
  const src = element.getAttribute('src') ?? ''
  const canPlay = /^[a-z][\w+.-]*:/i.test(src) && isLoadable(src, 'media-src')
  return canPlay ? undefined : h('a', { href: src }, src)
}
