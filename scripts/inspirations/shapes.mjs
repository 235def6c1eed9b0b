// What all pictures are made of: a few inks, and shapes as SVG.

export const INK = {
  ink: '#1f2d2b',
  cream: '#f5ecdb',
  paper: '#fbf6ec',
  coral: '#ee6c4d',
  rust: '#b4492b',
  mustard: '#eab244',
  teal: '#1f7a74',
  navy: '#22355f',
  blush: '#f4c8b9',
  sage: '#a8bf9b',
  moss: '#4f6f4e',
  plum: '#5c2f4d',
  sky: '#a9d1e2',
  mint: '#cfe7d6',
  sand: '#e3cfa9',
  lilac: '#c9b8e0',
}

const attributes = (given) =>
  Object.entries(given)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join('')

export const el = (name, given, ...inside) =>
  `<${name}${attributes(given)}>${inside.flat(9).join('')}</${name}>`

export const rect = (x, y, width, height, fill, more = {}) =>
  el('rect', { x, y, width, height, fill, ...more })
export const circle = (cx, cy, r, fill, more = {}) => el('circle', { cx, cy, r, fill, ...more })
export const path = (d, fill, more = {}) => el('path', { d, fill, ...more })
export const line = (d, stroke, width, more = {}) =>
  path(d, 'none', { stroke, 'stroke-width': width, 'stroke-linecap': 'round', ...more })
export const group = (transform, ...inside) => el('g', { transform }, inside)
/** Inks printed over each other. */
export const over = (...inside) =>
  inside.flat(9).map((shape) => el('g', { style: 'mix-blend-mode:multiply' }, shape))

const SANS = "Inter, 'Helvetica Neue', 'Liberation Sans', Arial, sans-serif"
export const text = (x, y, size, fill, words, more = {}) =>
  el(
    'text',
    { x, y, fill, 'font-size': size, 'font-weight': 800, 'font-family': SANS, ...more },
    words,
  )

/** A list of `count` things, each made from its place in it. */
export const times = (count, make) => Array.from({ length: count }, (_, index) => make(index))

/** From top to bottom, or along the angle; used as `fill`. */
export function gradient(id, colours, angle = 90) {
  const stops = colours.map((colour, index) =>
    el('stop', { offset: index / (colours.length - 1), 'stop-color': colour }),
  )
  return el('linearGradient', { id, gradientTransform: `rotate(${angle} .5 .5)` }, stops)
}

/** Always the same numbers between 0 and 1 for a seed. */
export function dice(seed) {
  let state = seed * 7919 + 17
  return () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
}

/** A hill line from left to right, closed below. */
export function hill(width, height, top, swing, seed) {
  const roll = dice(seed)
  const points = times(6, (index) => [(index * width) / 5, top + (roll() - 0.5) * swing])
  const curve = points.slice(1).map(([x, y], index) => {
    const [fromX, fromY] = points[index]
    const middle = (fromX + x) / 2
    return `C${middle} ${fromY} ${middle} ${y} ${x} ${y}`
  })
  return `M0 ${points[0][1]}${curve.join('')}V${height}H0z`
}
