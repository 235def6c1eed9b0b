const LEVELS = 10
const TIMES = 10

/** How a shape names the one before it. */
const NAMES: Record<string, (id: string) => string> = {
  use: (id) => `<use href="#${id}"/>`,
  mask: (id) => `<rect width="9" height="9" mask="url(#${id})"/>`,
  pattern: (id) => `<rect width="9" height="9" style="fill: url(#${id})"/>`,
  marker: (id) => `<path d="M0 0${'h1'.repeat(TIMES)}" marker-mid="url(#${id})"/>`,
}

function build(kind: string, size: string): string {
  const tag = kind === 'use' ? 'g' : kind
  const name = NAMES[kind]!
  const level = (number: number) =>
    number === 0
      ? '<rect width="9" height="9"/>'
      : name(`${kind}${number - 1}`).repeat(kind === 'marker' ? 1 : TIMES)
  const levels = Array.from(
    { length: LEVELS },
    (_, number) => `<${tag} id="${kind}${number}" width="9" height="9">${level(number)}</${tag}>`,
  )
  const defs = `<defs>${levels.join('')}</defs>`
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${defs}${name(`${kind}${LEVELS - 1}`)}</svg>`
}

/** Whose shapes are few, and take long each. */
const slowDrawings = (size: string): [kind: string, svg: string][] =>
  Object.entries({
    dashes: '<path stroke="red" stroke-dasharray=".02" d="M0 0H9999"/>'.repeat(999),
    filters: `<filter id="f" width="900%">${'<feGaussianBlur stdDeviation="200"/>'.repeat(60)}</filter>${'<rect width="600" height="400" filter="url(#f)"/>'.repeat(999)}`,
    'a style sheet in an address': `<style>@import "data:text/css,rect{filter:${'blur(99px)'.repeat(99)}}";</style>${'<rect width="600" height="400"/>'.repeat(99)}`,
  }).map(([kind, content]) => [
    kind,
    `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${content}</svg>`,
  ])

/** Drawings of a few lines that take hours to paint, most of them since they come to billions of shapes. */
export const endlessDrawings = (size: string): [kind: string, svg: string][] => [
  ...Object.keys(NAMES).map((kind): [string, string] => [kind, build(kind, size)]),
  ...slowDrawings(size),
]
