/** Grounds and clothes of each field, so that colleagues look like it. */
const FIELDS = [
  ['#d8efe2', '#2f8f6b'],
  ['#dbe7fb', '#3566c8'],
  ['#eadffb', '#7a4bc4'],
  ['#f6e3d3', '#b8622b'],
  ['#fbdfe1', '#c2405b'],
  ['#e6ecd0', '#6b8430'],
  ['#d6edf0', '#21808d'],
  ['#fbecc8', '#b07d12'],
] as const
/**
 * The lengths of these lists matter to drawAvatar, which picks by remainder: adding a colour
 * changes faces that exist already.
 */
const SKINS = ['#f3cfb3', '#e8b793', '#d99f78', '#f7dcc6']
const HAIRS = ['#2b2a33', '#4a342a', '#6d4a34', '#8b8f9c', '#1f2937']

/**
 * Coordinates here and below are in the 256 by 256 viewBox that drawAvatar opens.
 */
const circle = (x: number, y: number, r: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"/>`
const shape = (d: string, fill: string) => `<path d="${d}" fill="${fill}"/>`

/** What lies behind the face, and what falls over it. */
const STYLES: Array<(hair: string) => [back: string, front: string]> = [
  (hair) => [
    shape('M66 118c0-46 20-66 62-66s62 20 62 66v64h-26V110H92v72H66z', hair),
    shape('M84 112c4-30 24-42 44-42 24 0 42 12 44 42-30-4-50-12-60-26-4 12-14 20-28 26z', hair),
  ],
  (hair) => [
    circle(128, 58, 22, hair),
    shape('M82 114c0-34 18-50 46-50s46 16 46 50c-14-20-30-26-46-26s-32 6-46 26z', hair),
  ],
  (hair) => [
    '',
    shape('M80 112c-4-38 18-56 52-56 30 0 46 18 44 52-10-16-18-22-30-24-24 6-50 4-66 28z', hair),
  ],
  (hair) => [
    shape(
      'M72 130c-8-50 18-78 56-78s64 28 56 78c-4 14-10 20-18 22V108H90v44c-8-2-14-8-18-22z',
      hair,
    ),
    shape('M86 108c6-26 22-36 42-36s36 10 42 36c-28 4-56 4-84 0z', hair),
  ],
  (hair) => [
    '',
    shape(
      'M84 100c4-28 20-40 44-40s40 12 44 40c-10-8-14-10-20-10-16 0-34 0-48 0-6 0-10 2-20 10z',
      hair,
    ),
  ],
]

/**
 * Rings without a fill, set around the two eyes, so the eyes show through.
 */
const GLASSES =
  '<g fill="none" stroke="#2b3440" stroke-width="4"><circle cx="109" cy="122" r="13"/><circle cx="147" cy="122" r="13"/><path d="M122 121h12"/></g>'
const EYES = circle(110, 122, 4, '#2b3440') + circle(146, 122, 4, '#2b3440')
const SMILE =
  '<path d="M117 146q11 9 22 0" fill="none" stroke="#8a4b3a" stroke-width="4" stroke-linecap="round"/>'

/** A friendly face from a few shapes; `index` tells one expert from the next. */
export function drawAvatar(field: number, index: number): string {
  // Field ids start at 1, hence the minus one; a ninth field would wrap round to the first pair of
  // colours.
  const [ground, clothes] = FIELDS[(field - 1) % FIELDS.length]!
  // The factors share no divisor with the list lengths, so neighbours in a field differ in skin,
  // hair and style. Field 3 with index 7 gives skin (21 + 3) % 4 = 0, hair (14 + 9) % 5 = 3, style
  // (7 + 6) % 5 = 3, and no glasses, as 10 % 3 isn't 0.
  const skin = SKINS[(index * 3 + field) % SKINS.length]!
  const hair = HAIRS[(index * 2 + field * 3) % HAIRS.length]!
  const [back, front] = STYLES[(index + field * 2) % STYLES.length]!(hair)
  // SVG paints in this order, later over earlier: the back hair has to come before the clothes and
  // the face, the front hair after the face.
  const parts = [
    `<rect width="256" height="256" fill="${ground}"/>`,
    back,
    shape('M40 256c4-48 38-70 88-70s84 22 88 70z', clothes),
    shape('M108 160h40v34c-8 16-32 16-40 0z', skin),
    shape('M84 116c0-32 18-48 44-48s44 16 44 48c0 38-20 58-44 58s-44-20-44-58z', skin),
    front,
    (index + field) % 3 === 0 ? GLASSES : '',
    EYES,
    SMILE,
  ]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256">${parts.join('')}</svg>`
}
