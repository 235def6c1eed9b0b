/*
 * Gives an editor its access to the outbox of one canvas, which outlives that editor. Edits are
 * put into the outbox's pending changes; the `persist` methods then send at once and hand back a
 * promise of the answer, while most `mark` methods leave the sending to `sendSoon`. Loading lays
 * the pending changes over the backend's canvas. Listeners and picture addresses gather in
 * `unlisten`, which `dispose` works through.
 */
import { uploadCanvasFile } from '../assets/uploadAsset'
import { captureCover } from '../cover/captureCover'
import { loadCanvas } from './loadCanvas'
import { layOver } from './outbox/layOver'
import type { PendingFields } from './outbox/types'
import { outboxOf } from './outboxes'
import type { CanvasPersist } from './types'

/** An editor's way to its stored canvas. */
export function useCanvasPersist(canvasId: number): CanvasPersist {
  const outbox = outboxOf(canvasId)
  const { changes, edits, answers } = outbox
  const unlisten = [outbox.listen({})]
  const listen = (listener: Parameters<typeof outbox.listen>[0]) =>
    void unlisten.push(outbox.listen(listener))

  /** Pictures that wait for their upload are shown from the disk. */
  function pictureOf(id: string): string {
    const picture = changes.pictures.get(id)
    if (!picture) return ''
    // The address keeps the picture in memory until it is revoked, which `dispose` does; it must
    // not be used after that.
    const address = URL.createObjectURL(picture)
    unlisten.push(() => URL.revokeObjectURL(address))
    return address
  }

  /** Sends it at once; answers when the backend has confirmed it. */
  function now<T>(answer: Promise<T>, nodeId?: string): Promise<T> {
    // The argument is evaluated before this runs, so the edit has already been handed to the
    // outbox when sending starts.
    outbox.send(nodeId)
    return answer
  }

  function markField(name: keyof PendingFields, value: string): void {
    changes.put('fields', name, value)
    outbox.sendSoon()
  }

  async function flush(): Promise<void> {
    // `beaconFlush` uses this first half alone and returns without waiting.
    outbox.flush()
    await outbox.whenIdle()
  }

  return {
    loadCanvas: () =>
      loadCanvas(canvasId, async () => layOver(await outbox.readCanvas(), changes, pictureOf)),

    persistCreateNode: (id, node, picture) => now(edits.addNode(id, node, picture)),
    persistDeleteNode: (id) => now(edits.removeNodes([id])),
    persistBatchDeleteNodes: (ids) => now(edits.removeNodes(ids)),
    persistCreateEdge: (id, edge) => now(edits.connect(id, edge)),
    persistDeleteEdge: (id) => now(edits.disconnect(id)),
    persistScaffold(type, layout) {
      const waiting = changes.fields.get('scaffold') as PendingFields['scaffold']
      // A call without a layout keeps the one that waits: after a mark with layout "a",
      // `persistScaffold(type)` still sends "a".
      changes.put('fields', 'scaffold', { type, layout: layout ?? waiting?.layout })
      return now(answers.to('scaffold'))
    },
    persistNodeUpdates(given, updates, written) {
      // New fields go over the waiting ones: { title: 'a', width: '200' } and then { title: 'b' }
      // leave { title: 'b', width: '200' }.
      const waiting = changes.nodes.get(edits.idOf(given))
      const id = edits.editNode(given, {
        updates: { ...waiting?.updates, ...updates },
        written: written ?? waiting?.written,
      })
      // The answer is looked up by the id that `editNode` gave back, not by the given one. Without
      // an id there is nothing to wait for, so nothing is sent and the promise resolves at once.
      return id ? now(answers.to(`update ${id}`), id) : Promise.resolve()
    },

    markNodePositionDirty(id, x, y) {
      if (edits.editNode(id, { position: { x, y } })) outbox.sendSoon()
    },
    markNodeStageDirty(id, stage) {
      if (edits.editNode(id, { stage })) outbox.sendSoon()
    },
    markTitleDirty: (title) => markField('title', title),
    markScaffoldDirty: (type, layout) => changes.put('fields', 'scaffold', { type, layout }),
    markThumbnailDirty: (address) => markField('thumbnail_url', address),

    flushDirty: flush,
    flushUntilClean: flush,
    beaconFlush: outbox.flush,
    cancelDebounce: outbox.cancelGathering,
    hasPendingChanges: () => !outbox.isIdle(),
    async waitForInstant() {
      outbox.send()
      await outbox.whenIdle()
    },

    /** A cover that can't be had costs nothing else. */
    async captureThumbnail(board) {
      try {
        const picture = await captureCover(board)
        // The upload comes before the mark, because the field holds the uploaded picture's
        // address. If there is no picture or a step fails, the field stays as it was.
        const name = `canvas-thumb-${canvasId}-${Date.now()}.png`
        if (picture) markField('thumbnail_url', await uploadCanvasFile(picture, name))
      } catch (error) {
        console.warn('[useCanvasPersist] captureThumbnail failed:', error)
      }
    },

    isOffline: outbox.isOffline,
    onDelayed: (onDelayed) => listen({ onDelayed }),
    onRefused: (onRefused) => listen({ onRefused }),
    onRevived: (onRevived) => listen({ onRevived }),
    onStored: (onStored) => listen({ onStored }),
    dispose() {
      // Flushed while this editor still listens; afterwards its callbacks are no longer called.
      outbox.flush()
      for (const stop of unlisten) stop()
    },
  }
}
