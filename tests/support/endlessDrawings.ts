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

/** Drawings of a few lines that come to billions of shapes. */
export const endlessDrawings = (size: string): [kind: string, svg: string][] =>
  Object.keys(NAMES).map((kind) => [kind, build(kind, size)])
