/** By this path the composer's chip of a board node is known. */
const CANVAS_MATERIAL_SCHEME = 'canvas_material://'

export const encodeMaterialPath = (nodeId: string) => CANVAS_MATERIAL_SCHEME + nodeId

export const decodeMaterialNodeId = (path = ''): string | undefined =>
  (path.startsWith(CANVAS_MATERIAL_SCHEME) && path.slice(CANVAS_MATERIAL_SCHEME.length)) ||
  undefined
