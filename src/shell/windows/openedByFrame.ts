import type { Session } from '../browser/connection'

const PATIENCE_MS = 2_000

/**
 * A frame of another site has opened a window by itself. Its first request tells the address, which is
 * the host's to judge; the window closes in any case.
 */
export async function judgeOpenedWindow(
  session: Session,
  judge: (url: string) => void,
  close: () => void,
): Promise<void> {
  const patience = setTimeout(close, PATIENCE_MS)
  session.on('Fetch.requestPaused', ({ request }) => {
    clearTimeout(patience)
    close()
    judge(request.url)
  })
  await Promise.all([
    session.send('Fetch.enable', {}),
    session.send('Runtime.runIfWaitingForDebugger'),
  ])
}
