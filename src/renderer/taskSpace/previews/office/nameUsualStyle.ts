interface Style {
  /** Of all paragraphs that name no other. */
  isDefault: boolean
  target: string
  cssName: string
}

/** The renderer gives a style's letters only to paragraphs that name it. */
export function nameUsualStyle(mount: HTMLElement, styles: Style[] = []): void {
  const usual = styles.find(({ isDefault, target }) => isDefault && target === 'p')
  if (!usual) return
  for (const paragraph of mount.querySelectorAll('p'))
    if (!/\bdocx_/.test(paragraph.className)) paragraph.classList.add(usual.cssName)
}
