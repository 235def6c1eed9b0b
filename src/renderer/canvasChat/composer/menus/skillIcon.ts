const SIZE = 20

/** The icon font knows the symbols that the page's own sources name; any other name would show as a word. */
function isDrawn(name: string): boolean {
  const pen = document.createElement('canvas').getContext('2d')
  if (!pen) return false
  pen.font = `${SIZE}px "Material Symbols Rounded"`
  return pen.measureText(name).width <= SIZE
}

/** The symbol that a skill names, as far as there is one. */
export const symbolOf = (icon = '', fallback: string): string =>
  /^[a-z0-9_]{1,50}$/.test(icon) && isDrawn(icon) ? icon : fallback
