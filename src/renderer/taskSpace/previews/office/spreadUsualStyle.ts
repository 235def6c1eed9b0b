interface Style {
  /** The defaults of the document have none. */
  id: string | null
  /** Of all paragraphs that name no other. */
  isDefault?: boolean
  target: string | null
  styles: { target: string; values: object }[]
}

/** As weak as the defaults, so that a text's own style wins. */
const NAMELESS = ':where(p:not([class*="docx_"])) span'

/** The renderer gives a style's letters only to paragraphs that name it. */
export function spreadUsualStyle(styles: Style[] = []): void {
  const usual = styles.find(({ isDefault, target }) => isDefault && target === 'p')
  if (!usual) return
  const letters = usual.styles
    .filter(({ target }) => target === 'span')
    .map(({ values }) => ({ target: NAMELESS, values }))
  const first = styles.findIndex(({ id }) => id)
  styles.splice(first, 0, { id: null, target: null, styles: letters })
}
