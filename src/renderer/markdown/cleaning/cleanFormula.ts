import { createCleaner } from './createCleaner'

/** For the typesetter's markup, whose source is the agent's too. Its shapes are named inside the page only. */
export const cleanFormula = createCleaner(
  {
    USE_PROFILES: { svg: true, html: true },
    ADD_TAGS: ['use'],
    ADD_ATTR: ['jax', 'xlink:href'],
    FORBID_TAGS: ['img', 'image', 'style', 'input'],
    CUSTOM_ELEMENT_HANDLING: {
      tagNameCheck: /^mjx-/,
      attributeNameCheck: /^(?:jax|display|width|style)$/,
    },
  },
  (element) => {
    for (const name of ['href', 'xlink:href'])
      if (!element.getAttribute(name)?.startsWith('#')) element.removeAttribute(name)
  },
)
