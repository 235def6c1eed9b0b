import createPurifier from 'dompurify'

function createCleaner() {
  const purifier = createPurifier(window)
  purifier.setConfig({
    USE_PROFILES: { svg: true, html: true },
    ADD_TAGS: ['use'],
    ADD_ATTR: ['jax', 'xlink:href'],
    CUSTOM_ELEMENT_HANDLING: {
      tagNameCheck: /^mjx-/,
      attributeNameCheck: /^(?:jax|display|style)$/,
    },
    FORBID_TAGS: ['img', 'image', 'style', 'form', 'input', 'button', 'select', 'textarea'],
  })
  // Glyphs and numbered equations are named inside the page only.
  purifier.addHook('afterSanitizeAttributes', (element) => {
    for (const name of ['href', 'xlink:href'])
      if (!element.getAttribute(name)?.startsWith('#')) element.removeAttribute(name)
  })
  return purifier
}

let cleaner: ReturnType<typeof createCleaner> | undefined

/** A formula's source is the agent's too: of its drawing only what draws is taken. */
export const cleanFormula = (markup: string): string =>
  (cleaner ??= createCleaner()).sanitize(markup)
