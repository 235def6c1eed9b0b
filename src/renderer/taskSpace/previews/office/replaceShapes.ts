interface Outline {
  pathList: { type: string; points?: [number, number][] }[]
  w: number
  h: number
}

interface ShapeNode {
  shape?: string
  prstGeom?: object
  nodes?: ShapeNode[]
}

/** By what comes nearest of the shapes that the renderer knows. */
const NEAREST: [name: RegExp, known: string][] = [
  [/^flowChart(?:Decision|Sort)$/, 'diamond'],
  [/^(?:flowChart(?:AlternateProcess|Terminator)|wedgeRoundRectCallout)$/, 'roundRect'],
  [
    /^(?:flowChart(?:Connector|Or|SummingJunction)|wedgeEllipseCallout|irregularSeal\d)$/,
    'ellipse',
  ],
  [/^(?:cloud(?:Callout)?|heart|sun|smileyFace|gear\d)$/, 'ellipse'],
  [/^flowChartInputOutput$/, 'parallelogram'],
  [/^flowChartPreparation$/, 'hexagon'],
  [/^flowChartMagneticDisk$/, 'can'],
  [/^(?:flowChart(?!Process)|wedgeRect|actionButton|(?:accent)?(?:border)?callout)/i, 'rect'],
  [/^(?:(?:ellipse)?ribbon|(?:double)?wave|(?:horizontal|vertical)scroll)/i, 'rect'],
  [/^bentConnector[245]$/, 'bentConnector3'],
  [/^curvedConnector[245]$/, 'curvedConnector3'],
]

/** How far its inner corners are from the middle, in halves of its size. */
const INNER: Partial<Record<number, number>> = { 4: 0.25, 5: 0.38, 6: 0.58, 7: 0.69 }

function outlineStar(tips: number): Outline {
  const corners = Array.from({ length: 2 * tips }, (_, corner): [number, number] => {
    const radius = corner % 2 ? (INNER[tips] ?? 0.75) : 1
    const angle = (Math.PI * corner) / tips
    return [50 + 50 * radius * Math.sin(angle), 50 - 50 * radius * Math.cos(angle)]
  })
  const path = corners.map((point, index) => ({ type: index ? 'lnTo' : 'moveTo', points: [point] }))
  return { pathList: [...path, { type: 'close' }], w: 100, h: 100 }
}

/** The renderer leaves out many shapes, so that their text stands on nothing, often white on white. */
export function replaceShapes(nodes: ShapeNode[]): void {
  for (const node of nodes) {
    const { shape = '' } = node
    const tips = Number(/^star(\d+)$/.exec(shape)?.[1] ?? 0)
    if (tips > 0) Object.assign(node, { shape: 'customGeom', prstGeom: outlineStar(tips) })
    else if (shape) node.shape = NEAREST.find(([name]) => name.test(shape))?.[1] ?? shape
    replaceShapes(node.nodes ?? [])
  }
}
