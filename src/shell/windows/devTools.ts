import type Protocol from 'devtools-protocol'
import type { Session } from '../browser/connection'

/** Newer than the protocol's types, and of the same form. */
const OPEN = 'Target.openDevTools' as 'Target.activateTarget'

/** The browser's developer tools; each is a target of its own. */
export function createDevTools(browser: () => Session | undefined, onOpened: () => void) {
  const open = new Set<string>()
  const send = (method: typeof OPEN | 'Target.closeTarget', targetId: string) =>
    void browser()
      ?.send(method, { targetId })
      .catch(() => {})

  return {
    open: (pageTarget: string) => send(OPEN, pageTarget),
    close: () => open.forEach((targetId) => send('Target.closeTarget', targetId)),
    arrived({ targetId, url }: Protocol.Target.TargetInfo): void {
      if (!url.startsWith('devtools://')) return
      open.add(targetId)
      onOpened()
    },
    gone: (targetId: string) => void open.delete(targetId),
  }
}

export type DevTools = ReturnType<typeof createDevTools>
