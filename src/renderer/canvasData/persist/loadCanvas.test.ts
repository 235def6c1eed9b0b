// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { CanvasNode } from '../records'
import { loadCanvas } from './loadCanvas'

// The first card holds 12,000,000 characters (five times 2,400,000) and the other 9,999 hold one
// each, so a single canvas tries both how many cards are taken and how much text one card may
// bring along.
test('of a canvas that nobody can have made the page takes what it can draw', async () => {
  Object.assign(window, { api: { sandbox: { reportBusiness: async () => {} } } })
  const place = { position_x: 0, position_y: 0 }
  const nodes = Array.from({ length: 10_000 }, (_, id): CanvasNode => {
    return { id, node_type: 'user_note', content: id ? 'x' : 'word '.repeat(2_400_000), ...place }
  })
  const canvas = await loadCanvas(1, async () => ({ title: '', nodes, edges: [] }))
  expect(canvas.nodes.length).toBeLessThan(5_000)
  expect(canvas.nodes[0]!.data.content!.length).toBeLessThan(500_000)
})
