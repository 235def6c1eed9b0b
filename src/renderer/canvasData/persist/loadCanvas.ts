import { t } from '../../i18n'
import { reportBusiness } from '../../reporting/bizTracker'
import { toBoardEdge, toBoardNode } from '../board/readBoard'
import type { CanvasDetail } from '../records'
import type { CanvasLoadResult } from './types'

/** Many more than a board ever gets, and as many as a page can draw. */
const MOST_CARDS = 2_000

/** Reads a canvas for its editor, and tells the reports how that went. */
export async function loadCanvas(
  canvasId: number,
  read: () => Promise<CanvasDetail>,
): Promise<CanvasLoadResult> {
  const start = Date.now()
  const report = (fields: object) =>
    reportBusiness({
      name: 'canvas_load',
      duration_ms: Date.now() - start,
      canvas_id: String(canvasId),
      ...fields,
    })
  try {
    const canvas = await read()
    const nodes = canvas.nodes.slice(0, MOST_CARDS).map(toBoardNode)
    const edges = canvas.edges.map(toBoardEdge)
    report({ status: 'success', node_count: nodes.length })
    return {
      title: canvas.title || t('canvas.editor.untitled'),
      nodes,
      edges,
      has_thumbnail: Boolean(canvas.thumbnail_url),
      scaffold_type: canvas.scaffold_type || '',
      scaffold_layout: canvas.scaffold_layout || '',
    }
  } catch (error) {
    report({ status: 'fail', error_msg: (error as Error)?.message || String(error) })
    throw error
  }
}
