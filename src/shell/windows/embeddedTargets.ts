import type { Session } from '../browser/connection'

/**
 * Frames of another site live in processes of their own and attach as targets of their own; each
 * waits until it is prepared, so that none of its requests slips through.
 */
export async function watchEmbeddedTargets(
  session: Session,
  prepareFrame: (frame: Session) => Promise<unknown>,
): Promise<void> {
  session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const target = session.child(sessionId)
    const isFrame = targetInfo.type === 'iframe'
    const prepared = isFrame
      ? Promise.all([prepareFrame(target), watchEmbeddedTargets(target, prepareFrame)])
      : Promise.resolve()
    // A frame that has gone meanwhile needs no preparation.
    void prepared
      .catch(() => {})
      .then(() => target.send('Runtime.runIfWaitingForDebugger'))
      .catch(() => {})
  })
  session.on('Target.detachedFromTarget', ({ sessionId }) => session.child(sessionId).forget())
  await session.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
  })
}
