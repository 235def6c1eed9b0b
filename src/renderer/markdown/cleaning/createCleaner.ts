import createPurifier from 'dompurify'
import type { Config } from 'dompurify'

/** Menus, dialogs and forms of an agent would pose as the page's own. */
const REFUSED_TAGS = ['form', 'button', 'select', 'textarea', 'dialog']
/** They show something above everything, or load it past our checks. */
const REFUSED_ATTRS = ['popover', 'background', 'srcset', 'ping']

/**
 * Returns a function that reads markup into a tree without anything that runs, frames or sends.
 * @param check sees each element that is left, and may change or remove it
 * @param prepare sees each before its attributes are judged
 */
export function createCleaner(
  config: Config,
  check: (element: Element) => void,
  prepare: (element: Element) => void = () => {},
) {
  let purifier: ReturnType<typeof createPurifier> | undefined

  function start() {
    const started = createPurifier(window)
    started.setConfig({
      ...config,
      FORBID_TAGS: [...REFUSED_TAGS, ...(config.FORBID_TAGS ?? [])],
      FORBID_ATTR: REFUSED_ATTRS,
      IN_PLACE: true,
    })
    started.addHook('beforeSanitizeAttributes', prepare)
    started.addHook('afterSanitizeAttributes', check)
    return started
  }

  /** Rows are read as such only inside a table, so what will hold the markup can be named. */
  return function clean(markup: string, parent = 'div'): HTMLElement {
    purifier ??= start()
    // Nothing in a template is alive, and it costs far less than a document for each piece.
    const { content } = document.createElement('template')
    const tree = content.appendChild(content.ownerDocument.createElement(parent))
    tree.innerHTML = markup
    purifier.sanitize(tree)
    return tree
  }
}
