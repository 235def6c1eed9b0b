import type { HostMessage } from '../inPage/messages'
import type { Session } from '../browser/connection'

/**
 * Delivers messages to the page's port in order. While one batch is on its way the next one gathers,
 * so that a burst costs few round trips and a single message none of the waiting.
 */
export function createHostMessenger(session: Session, receiverName: string) {
  let receiver: string | undefined
  let queue: string[] = []
  let isSending = false

  async function flush(): Promise<void> {
    if (isSending || !receiver || queue.length === 0) return
    isSending = true
    const batch = queue
    queue = []
    await session
      .send('Runtime.callFunctionOn', {
        objectId: receiver,
        functionDeclaration: 'function (text) { this.receive(text) }',
        arguments: [{ value: `[${batch.join()}]` }],
        silent: true,
      })
      // The page went away or loaded anew; what was meant for it has no reader.
      .catch(() => {})
    isSending = false
    void flush()
  }

  return {
    /** A new document has started: its port is another object. */
    async reset(): Promise<void> {
      receiver = undefined
      const { result } = await session.send('Runtime.evaluate', {
        expression: `getEventListeners(window)['${receiverName}'][0].listener`,
        includeCommandLineAPI: true,
      })
      receiver = result.objectId
      void flush()
    },
    post(message: HostMessage): void {
      // As text, which the browser hands over in half the time that objects take.
      queue.push(JSON.stringify(message))
      void flush()
    },
    /** Local paths of the files that the page holds under an id. */
    async filePaths(id: number): Promise<string[]> {
      const call = (functionDeclaration: string, objectId?: string, ...values: unknown[]) =>
        session.send('Runtime.callFunctionOn', {
          objectId,
          functionDeclaration,
          arguments: values.map((value) => ({ value })),
        })
      const files = await call('function (id) { return this.filesOf(id) }', receiver, id)
      const list = files.result.objectId
      const count = await call('function () { return this.length }', list)
      return Promise.all(
        Array.from({ length: Number(count.result.value) }, async (_, index) => {
          const file = await call('function (index) { return this[index] }', list, index)
          const info = await session.send('DOM.getFileInfo', { objectId: file.result.objectId! })
          return info.path
        }),
      )
    },
  }
}

export type HostMessenger = ReturnType<typeof createHostMessenger>
