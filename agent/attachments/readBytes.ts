import { readFile } from 'node:fs/promises'
import { pathOfAddress } from '../../src/shared/artifactPaths'
import type { PromptBlock } from '../types'
import type { Workspace } from '../workspace'

const LIMIT_MS = 60_000
const MAX_BYTES = 50 * 1024 * 1024

async function download(address: string, signal: AbortSignal): Promise<Buffer> {
  const response = await fetch(address, {
    signal: AbortSignal.any([signal, AbortSignal.timeout(LIMIT_MS)]),
  })
  if (!response.ok || !response.body) throw new Error(`HTTP ${response.status}`)
  const chunks: Uint8Array[] = []
  let size = 0
  for await (const chunk of response.body as unknown as AsyncIterable<Uint8Array>) {
    size += chunk.length
    if (size > MAX_BYTES) throw new Error('larger than 50 MB')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}

/** What was attached: sent along, at an address, or a file of the workspace. */
export async function readBytes(
  { data, uri = '' }: PromptBlock,
  workspace: Workspace,
  signal: AbortSignal,
): Promise<Buffer> {
  if (data) return Buffer.from(data, 'base64')
  if (/^(?:https?|data):/i.test(uri)) return download(uri, signal)
  return readFile(await workspace.reach(pathOfAddress(uri), 'read'))
}
