import { readFileSync, rmSync } from 'node:fs'
import path from 'node:path'

/**
 * Where the next browser on a profile can be reached, once it has said so. It chooses the port itself:
 * one that was found for it could be taken before it has started.
 */
export function browserAddress(profile: string): () => string {
  const file = path.join(profile, 'DevToolsActivePort')
  // The last browser left its own.
  rmSync(file, { force: true })
  return () => {
    const [port, name] = readFileSync(file, 'utf8').split('\n')
    return `ws://127.0.0.1:${port}${name}`
  }
}
