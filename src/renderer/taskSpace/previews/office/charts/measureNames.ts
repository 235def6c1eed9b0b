/** What the largest of some names need. */
export function measureNames(names: string[], fontSize: number) {
  const pen = document.createElement('canvas').getContext('2d')!
  pen.font = `${fontSize}px sans-serif`
  const lines = names.map((name) => name.split('\n'))
  return {
    width: Math.ceil(Math.max(0, ...lines.flat().map((line) => pen.measureText(line).width))),
    height: Math.max(...lines.map(({ length }) => length)) * fontSize,
  }
}
