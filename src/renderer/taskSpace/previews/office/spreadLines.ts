/** What fonts leave between the letters of two lines. */
const LINE_HEIGHT = 1.2
const SPACING_RE = /<w:spacing\s[^<>]{0,400}>/g

/** The renderer draws single lines as high as their letters, so that those of Chinese texts touch. */
export const spreadLines = (markup: string) =>
  markup.replace(SPACING_RE, (spacing) =>
    spacing.includes('w:lineRule="auto"')
      ? spacing.replace(/w:line="(\d+)"/, (_, line) => `w:line="${Math.round(line * LINE_HEIGHT)}"`)
      : spacing,
  )
