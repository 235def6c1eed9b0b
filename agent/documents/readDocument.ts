import { fork } from 'node:child_process'
import path from 'node:path'

/** Stands beside whichever program the agent is built into. */
const READER = path.join(import.meta.dirname, 'documentReader.js')
const LIMIT_MS = 60_000
const MEMORY_MB = 1024

/** What the reader tells once, before it ends. */
export type ReaderMessage = { text: string } | { error: string }

export const isDocument = (name: string) => /\.(?:docx?|xlsx?|xlsm|pptx?|pdf)$/i.test(name)

/** The text of an Office or PDF document. A process of its own reads it, since some fill any memory. */
export function readDocument(file: string, signal: AbortSignal): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = fork(READER, [file], {
      execArgv: [`--max-old-space-size=${MEMORY_MB}`],
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      timeout: LIMIT_MS,
      killSignal: 'SIGKILL',
      signal,
    })
    reader.on('message', (message: ReaderMessage) => {
      if ('text' in message) resolve(message.text)
      else reject(new Error(message.error))
    })
    reader.on('error', reject)
    reader.on('close', () => reject(new Error('It takes too much time or memory to read')))
  })
}
