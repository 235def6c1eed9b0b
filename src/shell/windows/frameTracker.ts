/*
 * Follows the browser's frame and script events in two maps, frame id to address and parent, and
 * context id to frame id. A lookup goes from the context to its frame and climbs the parent ids,
 * giving nested frames with addresses turned back from their carrier form. Listeners are set on
 * creation, so the tracker must exist before those events are enabled.
 */
import type { Session } from '../browser/connection'
import type { Addresses } from '../schemes/addresses'
import type { ShellFrame } from '../types'

interface KnownFrame {
  url: string
  parentId?: string
}

/** Knows which frame a script context belongs to, so that the sender of each request can be judged. */
export function createFrameTracker(session: Session, addresses: Addresses, mainFrameId: string) {
  const frames = new Map<string, KnownFrame>([[mainFrameId, { url: 'about:blank' }]])
  const contexts = new Map<number, string>()

  session.on('Page.frameNavigated', ({ frame }) => {
    // No parent means the main frame: its new document replaces the whole tree, so old entries go
    // first.
    if (!frame.parentId) frames.clear()
    frames.set(frame.id, { url: frame.url, parentId: frame.parentId })
  })
  session.on('Page.frameAttached', ({ frameId, parentFrameId }) => {
    frames.set(frameId, { url: 'about:blank', parentId: parentFrameId })
  })
  session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
    const frame = frames.get(frameId)
    if (frame) frame.url = url
  })
  session.on('Page.frameDetached', ({ frameId }) => void frames.delete(frameId))
  session.on('Runtime.executionContextsCleared', () => contexts.clear())
  session.on('Runtime.executionContextCreated', ({ context }) => {
    const { frameId } = context.auxData as { frameId?: string }
    if (frameId) contexts.set(context.id, frameId)
  })

  function frame(id?: string): ShellFrame | undefined {
    const known = frames.get(id ?? '')
    if (!known) return undefined
    // The climb ends at a frame without a known parent.
    return { url: addresses.fromCarrier(known.url), parent: frame(known.parentId) }
  }

  return {
    frame,
    ofContext: (contextId: number) => frame(contexts.get(contextId)),
    mainUrl: () => frame(mainFrameId)?.url ?? '',
  }
}

export type FrameTracker = ReturnType<typeof createFrameTracker>
