import type { KeyRule } from '../types'
import type { PageLink } from './pagePort'

/**
 * What sets an application window apart from a browser's: the host decides about new windows, and no
 * browser menus or shortcuts show up. Runs in the page, as text.
 */
export function windowHabits({ tell }: PageLink, blockedKeys: KeyRule[]): void {
  const open = (url: string) => tell({ kind: 'open', url: new URL(url, document.baseURI).href })
  window.open = (url) => {
    if (url) open(String(url))
    return null
  }
  const openLink = (event: MouseEvent) => {
    const link = (event.composedPath()[0] as Element | undefined)?.closest?.('a[href]')
    if (!(link instanceof HTMLAnchorElement) || event.defaultPrevented || link.download) return
    const elsewhere = link.target && !['_self', '_top', '_parent'].includes(link.target)
    if (!elsewhere && event.button !== 1 && !event.ctrlKey && !event.metaKey && !event.shiftKey)
      return
    event.preventDefault()
    open(link.href)
  }
  document.addEventListener('click', openLink)
  document.addEventListener('auxclick', openLink)

  addEventListener(
    'keydown',
    (event) => {
      const isBlocked = blockedKeys.some(
        (rule) =>
          rule.key === event.key.toLowerCase() &&
          (rule.control ?? event.ctrlKey) === event.ctrlKey &&
          (rule.meta ?? event.metaKey) === event.metaKey &&
          (rule.shift ?? event.shiftKey) === event.shiftKey &&
          (rule.alt ?? event.altKey) === event.altKey,
      )
      if (!isBlocked) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  // Shortcuts for tabs, files and lists of a browser, unless the page has a use of its own for them.
  const isMac = navigator.platform.startsWith('Mac')
  addEventListener('keydown', (event) => {
    const key = event.key.toLowerCase()
    const isBrowserKey = isMac
      ? event.metaKey && /^[dhjnostu]$/.test(key)
      : key === 'f5' || (event.ctrlKey && /^[dhjnorstu]$/.test(key))
    if (isBrowserKey) event.preventDefault()
  })
  // The browser's own menu is of use only where there is text to copy or to paste.
  addEventListener('contextmenu', (event) => {
    const target = event.target as HTMLElement
    const isEditable = target.isContentEditable || /^(input|textarea)$/i.test(target.tagName)
    if (!isEditable && !String(getSelection())) event.preventDefault()
  })
  addEventListener('resize', () => tell({ kind: 'resized' }))
  new PerformanceObserver((_, observer) => {
    observer.disconnect()
    tell({ kind: 'painted' })
  }).observe({ type: 'paint', buffered: true })
}
