import type { Page } from 'puppeteer-core'

/** Everything that a reader of an opened file sees, also where it stands in a root of its own. */
export const readPreview = (page: Page): Promise<string> =>
  page.evaluate(() => {
    const textOf = (node: Node): string => {
      if (node instanceof Element && node.matches('style, script, .material-symbols-rounded'))
        return ''
      const root = (node as Element).shadowRoot
      const children = [...(root?.childNodes ?? []), ...node.childNodes]
      return node.nodeType === Node.TEXT_NODE ? (node as Text).data : children.map(textOf).join(' ')
    }
    const pane = document.querySelector('.task-space__preview')
    return pane ? textOf(pane).replace(/\s+/g, ' ') : ''
  })
