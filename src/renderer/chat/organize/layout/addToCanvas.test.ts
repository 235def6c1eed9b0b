// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { getCanvasDetail } from '../../../canvasData/canvasRequests'
import { getMappedCanvasId, setMappedCanvasId } from '../canvasMapping'
import { ensureMappedCanvasAlive } from './addToCanvas'

// Both are automocked, so forgetting the run touches no database, while the mapping itself is
// real.
vi.mock('../../../canvasData/canvasRequests')
vi.mock('../openRuns')

// A 503 is rethrown by loadCanvas and ends as undefined in ensureMappedCanvasAlive; only null
// counts as deleted, so 7 stays.
test.each([
  ['forgets', { code: 4240 }, null],
  ['forgets', { status: 404 }, null],
  ['keeps', { status: 503 }, 7],
])('a conversation %s a canvas that is answered with %j', async (_, failure, canvasId) => {
  setMappedCanvasId('task', 7)
  vi.mocked(getCanvasDetail).mockRejectedValue(Object.assign(new Error(), failure))
  await ensureMappedCanvasAlive('task')
  expect(getMappedCanvasId('task')).toBe(canvasId)
})
