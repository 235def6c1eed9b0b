/** What fonts leave between the letters of two lines. */
const LINE_HEIGHT = 1.2
const SPACING_RE = /<w:spacing\s[^<>]{0,400}>/g
const IN_LINES = 'w:lineRule="auto"'

/** The renderer draws single lines as high as their letters, so that those of Chinese texts touch. */
export const spreadLines = (markup: string) =>
  markup.replace(SPACING_RE, (spacing) => {
    const isSilent = !spacing.includes('w:lineRule')
    if (!isSilent && !spacing.includes(IN_LINES)) return spacing
    return spacing.replace(
      /w:line="(\d+)"/,
      // Many scripts leave the rule out, which the renderer takes for a height in points.
      (_, line) => `w:line="${Math.round(line * LINE_HEIGHT)}"${isSilent ? ` ${IN_LINES}` : ''}`,
    )
  })
