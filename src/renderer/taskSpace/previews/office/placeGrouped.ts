const EMU_PER_POINT = 12_700

interface Point {
  x: number
  y: number
}

interface Size {
  w: number
  h: number
}

interface Attributes<Name extends string> {
  attrs: Record<Name, string>
}

interface Place {
  'a:off'?: Attributes<'x' | 'y'>
  'a:ext'?: Attributes<'cx' | 'cy'>
  'a:chOff'?: Attributes<'x' | 'y'>
  'a:chExt'?: Attributes<'cx' | 'cy'>
}

/** A shape, or a group whose shapes are measured in units of its own. */
export interface PlacedNode {
  source?: Record<string, { 'a:xfrm'?: Place } | undefined>
  offset?: Point
  extend?: Size
  nodes?: PlacedNode[]
}

const pointsOf = (value: string) => Number(value) / EMU_PER_POINT
const scaleOf = (outside: number, inside: string) =>
  Number(inside) === 0 ? 0 : outside / pointsOf(inside)

const placeOf = ({ source }: PlacedNode): Place =>
  (source?.['p:spPr'] ?? source?.['p:grpSpPr'])?.['a:xfrm'] ?? {}

function place(node: PlacedNode, group: PlacedNode): void {
  const { 'a:off': offset, 'a:ext': size } = placeOf(node)
  const { 'a:chOff': origin, 'a:chExt': inner } = placeOf(group)
  if (!offset || !size || !origin || !inner || !group.extend) return
  const across = scaleOf(group.extend.w, inner.attrs.cx)
  const down = scaleOf(group.extend.h, inner.attrs.cy)
  node.extend = { w: pointsOf(size.attrs.cx) * across, h: pointsOf(size.attrs.cy) * down }
  node.offset = {
    x: (pointsOf(offset.attrs.x) - pointsOf(origin.attrs.x)) * across,
    y: (pointsOf(offset.attrs.y) - pointsOf(origin.attrs.y)) * down,
  }
}

/** Puts grouped shapes where they belong: the renderer takes small lengths for ones in another unit, and makes them gigantic. */
export function placeGrouped(nodes: PlacedNode[]): void {
  for (const group of nodes) {
    if (!group.nodes) continue
    for (const node of group.nodes) place(node, group)
    placeGrouped(group.nodes)
  }
}
