const EMU_PER_POINT = 12_700
/** Up to here the renderer takes the place of a grouped shape for one in another unit, and makes it gigantic. */
const MISREAD = 20_000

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
}

/** A shape, or a group whose shapes are measured in units of its own. */
export interface PlacedNode {
  source?: Record<string, { 'a:xfrm'?: Place } | undefined>
  offset?: Point
  extend?: Size
  chOffset?: Point
  chExtend?: Size
  nodes?: PlacedNode[]
}

const pointsOf = (value: string) => Number(value) / EMU_PER_POINT
const isMisread = (place?: Attributes<'x' | 'y'>) => Math.abs(Number(place?.attrs.x)) <= MISREAD
const scaleOf = (outside: number, inside: number) => (inside === 0 ? 0 : outside / inside)

function place(node: PlacedNode, { extend, chExtend, chOffset }: PlacedNode): void {
  const { 'a:off': offset, 'a:ext': size } = node.source?.['p:spPr']?.['a:xfrm'] ?? {}
  if (!offset || !size || !isMisread(offset) || !extend || !chExtend || !chOffset) return
  const [across, down] = [scaleOf(extend.w, chExtend.w), scaleOf(extend.h, chExtend.h)]
  node.extend = { w: pointsOf(size.attrs.cx) * across, h: pointsOf(size.attrs.cy) * down }
  node.offset = {
    x: (pointsOf(offset.attrs.x) - chOffset.x) * across,
    y: (pointsOf(offset.attrs.y) - chOffset.y) * down,
  }
}

/** Puts shapes that stand at the left edge of their group where they belong. */
export function placeGrouped(nodes: PlacedNode[]): void {
  for (const group of nodes) {
    if (!group.nodes) continue
    for (const node of group.nodes) place(node, group)
    placeGrouped(group.nodes)
  }
}
