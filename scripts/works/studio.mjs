import {
  circle,
  dice,
  el,
  gradient,
  group,
  hill,
  INK,
  line,
  path,
  rect,
  text,
  times,
} from '../inspirations/shapes.mjs'

const {
  ink,
  cream,
  coral,
  mustard,
  teal,
  navy,
  blush,
  sage,
  plum,
  sky,
  mint,
  sand,
  lilac,
  paper,
  rust,
} = INK

const stars = dice(5)
const pauses = dice(11)

/** Works of studios and screens, by the stems of their pictures. Each is 480 wide and 300 high. */
export const studio = {
  // The empty pool
  work_3_1: [
    rect(0, 0, 480, 300, sand),
    path('M70 70H430L390 250H30z', sky),
    path('M70 70H430L421 110H61z', '#7fb6cc'),
    path('M250 110L430 70 390 250 300 250z', navy, { opacity: 0.22 }),
    line('M118 62v60M142 62v60M118 82h24M118 102h24', paper, 6),
  ],
  // Breathing swatches
  work_3_2: [
    rect(0, 0, 480, 300, paper),
    times(8, (row) =>
      times(15, (column) =>
        rect(
          18 + column * 30,
          16 + row * 34,
          24,
          26,
          `hsl(${column * 21 + row * 9} ${38 + row * 5}% ${80 - row * 6}%)`,
          { rx: 5 },
        ),
      ),
    ),
  ],
  // The first chair
  work_8_1: [
    rect(0, 0, 480, 300, sage),
    path('M176 50h120l8 120H168z', sand),
    path('M156 170h160l18 34H138z', '#cfae79'),
    path('M146 204h26l-8 76h-22zM300 204h26l4 76h-22z', rust),
    line('M200 60v108M236 60v108M272 60v108', '#b58f58', 2),
  ],
  // The exhibition of errors
  work_8_2: [
    rect(0, 0, 480, 300, cream),
    rect(0, 250, 480, 50, sand),
    times(3, (index) =>
      group(
        `translate(${52 + index * 140} ${60 + (index === 1 ? 14 : 0)}) rotate(${[0, 8, -3][index]})`,
        rect(0, 0, 100, 128, paper, { stroke: ink, 'stroke-width': 5 }),
        [
          circle(50, 64, 30, coral),
          path('M20 100L50 30 84 96z', teal),
          line('M22 30l56 70M78 30L22 100', plum, 12),
        ][index],
      ),
    ),
  ],
  // The twenty-minute poster
  work_8_3: [
    rect(0, 0, 480, 300, coral),
    circle(240, 150, 112, cream),
    path('M240 150V38A112 112 0 0 1 337 206z', navy),
    text(150, 176, 74, coral, '20', { 'font-weight': 900 }),
  ],
  // A map of pauses
  work_9_1: [
    rect(0, 0, 480, 300, navy),
    times(12, (row) =>
      times(14, (column) =>
        circle(34 + column * 32, 26 + row * 23, 2 + pauses() ** 4 * 13, row % 3 ? sky : mustard),
      ),
    ),
  ],
  // Seven questions
  work_9_2: [
    rect(0, 0, 480, 300, lilac),
    times(7, (index) =>
      group(
        `translate(240 330) rotate(${(index - 3) * 15}) translate(-46 -268)`,
        rect(0, 0, 92, 140, [paper, cream][index % 2], { rx: 12, stroke: plum, 'stroke-width': 3 }),
        text(32, 88, 50, plum, '?'),
      ),
    ),
  ],
  // The wrong button
  work_9_3: [
    rect(0, 0, 480, 300, mustard),
    rect(96, 76, 288, 148, ink, { rx: 26 }),
    text(138, 172, 66, mint, '7:00'),
    rect(140, 58, 60, 18, coral, { rx: 7 }),
    rect(280, 58, 60, 18, cream, { rx: 7 }),
    circle(170, 34, 9, rust),
  ],
  // A keyboard of wind
  work_10_1: [
    el('defs', {}, gradient('evening', [sky, mint])),
    rect(0, 0, 480, 300, 'url(#evening)'),
    path(hill(480, 300, 170, 46, 3), sage),
    times(40, (index) =>
      line(
        `M${index * 12 + 4} 206q${8 + (index % 5) * 3}-22 ${16 + (index % 7) * 2}-${30 + (index % 4) * 8}`,
        teal,
        3,
      ),
    ),
    times(10, (index) =>
      rect(12 + index * 46, 214, 42, 90, paper, { rx: 6, stroke: teal, 'stroke-width': 2 }),
    ),
  ],
  // An operating system of paper
  work_10_2: [
    rect(0, 0, 480, 300, teal),
    rect(50, 34, 380, 232, paper, { rx: 14 }),
    rect(50, 34, 380, 30, ink, { rx: 14 }),
    times(6, (index) =>
      group(
        `translate(${80 + (index % 3) * 114} ${86 + Math.floor(index / 3) * 84}) rotate(${(index % 4) * 4 - 6})`,
        rect(0, 0, 84, 66, [mustard, blush, mint, sky, sand, coral][index]),
        line('M12 20h52M12 36h34', ink, 4),
      ),
    ),
  ],
  // A universe in ten lines
  work_10_3: [
    rect(0, 0, 480, 300, '#10173a'),
    times(150, () => {
      const [angle, distance] = [stars() * 6.283, stars() ** 2 * 190]
      return circle(
        240 + Math.cos(angle) * distance * 1.3,
        150 + Math.sin(angle) * distance * 0.72,
        0.8 + stars() * 2.6,
        stars() > 0.8 ? mustard : cream,
      )
    }),
  ],
  // Two voices
  work_11_1: [
    rect(0, 0, 480, 300, paper),
    text(36, 216, 210, coral, 'A', { 'font-family': 'Liberation Serif, serif', opacity: 0.94 }),
    text(196, 224, 210, navy, '言', {
      'font-family': 'Noto Serif CJK SC, Noto Sans CJK SC, serif',
      opacity: 0.9,
      style: 'mix-blend-mode:multiply',
    }),
  ],
  // Letters for a platform
  work_11_2: [
    rect(0, 0, 480, 300, navy),
    rect(0, 212, 480, 14, mustard),
    text(34, 184, 168, paper, '12', { 'letter-spacing': '-6' }),
    line('M270 126h130M352 74l52 52-52 52', mustard, 26, { 'stroke-linejoin': 'round' }),
  ],
  // The book of margins
  work_11_3: [
    rect(0, 0, 480, 300, blush),
    path('M240 56C180 34 110 36 62 50V244C110 230 180 228 240 250z', paper),
    path('M240 56C300 34 370 36 418 50V244C370 230 300 228 240 250z', cream),
    rect(170, 130, 36, 5, ink),
    rect(170, 142, 26, 5, ink),
    line('M240 56V250', rust, 3),
  ],
}
