/*
 * Reads the small files that a task created, counts their lines, and draws the list of changes
 * again. Counts are kept in the panel's state by path and mtime, so a counted file is read again
 * only under a new mtime.
 */
import { splitDiffLines } from '../../conversation/artifacts/lineStats'
import { readSandboxFile } from '../files/readSandboxFile'
import type { PanelState } from '../types'
import { diffableItems, lineCountKey, renderChangesPane } from './renderPanes'

const MAX_SIZE = 1024 * 1024
const READ_AT_ONCE = 4

/** Counts the lines of the files that the task made, each once as long as it stays the same. */
export async function countCreatedLines(state: PanelState): Promise<void> {
  const { taskId, lineCounts, listing, root, artifactState } = state
  const uncounted = diffableItems(artifactState).flatMap(({ path, lastOp }) => {
    const file = listing?.match(path)
    const key = lineCountKey(path, file?.mtime)
    // A file of unknown size, or in no listing, is left out too.
    const isSmall = file?.size !== undefined && file.size <= MAX_SIZE
    return lastOp === 'create' && isSmall && !lineCounts.has(key) ? [{ path, key }] : []
  })
  if (uncounted.length === 0) return
  const count = async () => {
    // The readers share one array and take a file before they wait, so no two read the same entry.
    for (let next = uncounted.pop(); next && root.isConnected; next = uncounted.pop()) {
      const { content } = await readSandboxFile(next.path, taskId)
      if (content !== undefined) lineCounts.set(next.key, splitDiffLines(content).length)
    }
  }
  await Promise.all(Array.from({ length: READ_AT_ONCE }, count))
  if (root.isConnected) renderChangesPane(state)
}
