import type { Session } from '../browser/connection'

/** Asks the page, since only a page can read a drawing. Nothing while it has no such function yet. */
export async function checkDrawing(
  session: Session,
  functionName: string,
  drawing: string,
): Promise<string | undefined> {
  const given = [functionName, drawing].map((text) => JSON.stringify(text))
  const { result } = await session.send('Runtime.evaluate', {
    expression: `window[${given[0]}]?.(${given[1]})`,
    awaitPromise: true,
    returnByValue: true,
  })
  return typeof result.value === 'string' ? result.value : undefined
}
