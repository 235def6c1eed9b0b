import { circle, group, INK, line, path, rect, text, times } from '../inspirations/shapes.mjs'

const {
  ink,
  cream,
  coral,
  mustard,
  teal,
  navy,
  blush,
  sage,
  moss,
  plum,
  sky,
  mint,
  sand,
  lilac,
  paper,
  rust,
} = INK

/** Works for everyday places, by the stems of their pictures. Each is 480 wide and 300 high. */
export const everyday = {
  // The tool wall downstairs
  work_1_1: [
    rect(0, 0, 480, 300, sand),
    times(3, (row) =>
      times(6, (column) =>
        rect(
          30 + column * 72,
          24 + row * 88,
          60,
          76,
          [coral, teal, mustard, cream, navy, sage][(column + row * 2) % 6],
          { rx: 8 },
        ),
      ),
    ),
    line('M60 44v36M48 44h24', paper, 7),
    line('M132 44l0 40', paper, 7),
    circle(132, 48, 11, paper),
    line('M188 132l32 40', ink, 7),
    line('M274 220v44M262 232h24', paper, 7),
    line('M346 44v40', ink, 10),
    line('M408 136l24 30M432 136l-24 30', paper, 7),
  ],
  // Breakfast by the way
  work_1_2: [
    rect(0, 0, 480, 300, blush),
    circle(390, 70, 38, mustard),
    line('M-10 250C90 150 170 290 260 200S420 130 500 170', paper, 26),
    line('M-10 250C90 150 170 290 260 200S420 130 500 170', coral, 3, {
      'stroke-dasharray': '2 14',
    }),
    times(3, (index) =>
      group(
        `translate(${70 + index * 130} ${70 + (index % 2) * 26}) rotate(${index * 7 - 7})`,
        rect(0, 0, 84, 58, paper, { rx: 8 }),
        circle(24, 29, 13, [teal, coral, mustard][index]),
        rect(46, 20, 26, 5, ink),
        rect(46, 32, 18, 5, ink),
      ),
    ),
  ],
  // The five-metre park
  work_6_1: [
    rect(0, 0, 480, 300, mint),
    rect(0, 214, 480, 86, moss),
    rect(70, 196, 340, 26, sage, { rx: 13 }),
    rect(232, 96, 12, 110, rust),
    circle(238, 84, 54, moss),
    circle(206, 108, 34, teal),
    circle(274, 104, 36, '#5f8a5a'),
    times(3, (index) =>
      group(
        `translate(${104 + index * 112 + (index > 0 ? 20 : 0)} 158)`,
        rect(0, 18, 40, 7, coral),
        rect(0, -14, 7, 34, coral),
        line('M5 26v22M35 26v22', ink, 4),
      ),
    ),
  ],
  // The lit stairwell
  work_6_2: [
    rect(0, 0, 480, 300, navy),
    times(6, (index) =>
      rect(
        index * 80,
        250 - index * 42,
        480,
        42,
        ['#2b4272', '#38538a', '#4c6aa0', '#7089ad', '#b39f7c', mustard][index],
      ),
    ),
    circle(420, 40, 22, cream),
    circle(420, 40, 40, cream, { opacity: 0.25 }),
    circle(190, 118, 15, cream),
    path('M172 174a18 34 0 0 1 36 0z', coral),
    circle(246, 92, 15, cream),
    path('M228 146a18 34 0 0 1 36 0z', teal),
  ],
  // The lamp with one button
  work_4_1: [
    rect(0, 0, 480, 300, plum),
    path('M150 130L120 300H360L330 130z', mustard, { opacity: 0.4 }),
    path('M180 60h120l34 74H146z', cream),
    circle(240, 104, 12, coral),
    rect(234, 20, 12, 42, cream),
  ],
  // The kettle that can be mended
  work_4_2: [
    rect(0, 0, 480, 300, sky),
    path('M150 110h150l24 130H126z', teal),
    path('M300 130l70-34 10 18-62 52z', teal),
    line('M166 108C130 40 290 20 286 106', ink, 13),
    rect(190, 92, 72, 18, ink, { rx: 6 }),
    [
      [156, 222],
      [292, 222],
      [170, 134],
      [280, 134],
    ].map(([x, y]) => [circle(x, y, 9, cream), line(`M${x - 5} ${y - 5}l10 10`, ink, 3)]),
  ],
  // Bread at four in the morning
  work_5_1: [
    rect(0, 0, 480, 300, '#23305a'),
    circle(396, 62, 26, cream),
    times(6, (index) =>
      group(
        `translate(${76 + (index % 3) * 112} ${138 + Math.floor(index / 3) * 74})`,
        path('M0 44C-8 10 18 0 48 0s56 10 48 44z', mustard),
        line('M26 12l8 22M46 8l8 22M66 12l8 20', rust, 5),
      ),
    ),
    text(76, 104, 66, cream, '4:00'),
  ],
  // The quiet clinic
  work_5_2: [
    rect(0, 0, 480, 300, mint),
    circle(240, 150, 96, paper),
    circle(240, 150, 62, sage),
    circle(240, 150, 26, teal),
    rect(0, 262, 480, 38, sage),
  ],
  // A hundred drawers
  work_7_1: [
    rect(0, 0, 480, 300, rust),
    times(6, (row) =>
      times(10, (column) => [
        rect(
          12 + column * 46,
          12 + row * 47,
          40,
          41,
          (row * 7 + column * 3) % 11 === 0 ? mustard : sand,
          { rx: 4 },
        ),
        circle(32 + column * 46, 32 + row * 47, 4, ink),
      ]),
    ),
    rect(196, 106, 40, 41, ink, { rx: 4 }),
    circle(216, 124, 12, blush),
  ],
  // How we queue
  work_7_2: [
    rect(0, 0, 480, 300, cream),
    times(4, (row) =>
      times(9, (index) =>
        circle(
          50 + index * (42 - row * 4) + (row % 2) * 20,
          56 + row * 64 + Math.sin(index * (row + 0.6)) * row * 6,
          13,
          [coral, teal, navy, plum][row],
          { opacity: index === 0 ? 1 : 0.72 },
        ),
      ),
    ),
  ],
  // A visit in three steps
  work_2_1: [
    rect(0, 0, 480, 300, lilac),
    times(3, (index) => [
      rect(
        44 + index * 136,
        196 - index * 62,
        120,
        104 + index * 62,
        [plum, '#7a4a6d', coral][index],
        { rx: 10 },
      ),
      text(86 + index * 136, 250 - index * 62, 46, paper, String(index + 1)),
    ]),
  ],
  // The map that waits
  work_2_2: [
    rect(0, 0, 480, 300, mint),
    times(7, (index) => line(`M${index * 90 - 60} 0L${index * 90 + 40} 300`, paper, 16)),
    line('M0 96H480M0 214H480', paper, 16),
    line('M76 214H218L178 96H330', coral, 9, { 'stroke-dasharray': '1 16' }),
    path('M330 104c-34-44-30-76 0-76s34 32 0 76z', coral),
    circle(330, 56, 11, paper),
    circle(76, 214, 13, navy),
  ],
}
