export interface Letters {
  fontSize: number
  fontFamily?: string
}

const pen = document.createElement('canvas').getContext('2d')!

/** What the largest of some names need. */
export function measureNames(names: string[], { fontSize, fontFamily = 'sans-serif' }: Letters) {
  pen.font = `${fontSize}px ${fontFamily}`
  const lines = names.map((name) => name.split('\n'))
  return {
    width: Math.ceil(Math.max(0, ...lines.flat().map((line) => pen.measureText(line).width))),
    height: Math.max(...lines.map(({ length }) => length)) * fontSize,
  }
}
