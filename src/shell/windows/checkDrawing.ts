import type { Session } from '../browser/connection'

/** Asks the page, since only a page can read a drawing. Nothing while it has no such function yet. */
export async function checkDrawing(
  session: Session,
  functionName: string,
  drawing: string,
): Promise<string | undefined> {
  const page = await session.send('Runtime.evaluate', { expression: 'window' })
  const { result } = await session.send('Runtime.callFunctionOn', {
    objectId: page.result.objectId,
    functionDeclaration: 'function (name, drawing) { return this[name]?.(drawing) }',
    arguments: [{ value: functionName }, { value: drawing }],
    awaitPromise: true,
    returnByValue: true,
  })
  return typeof result.value === 'string' ? result.value : undefined
}
