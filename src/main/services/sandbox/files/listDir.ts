/*
 * Lists one sandbox folder, without its subfolders, through a JSON call to the data plane's
 * filesystem service. The host name of the link supplies the sandbox id and port for the headers,
 * and the reply's date feeds the sandbox clock.
 */
import { parseDataLinkHost } from './dataLink'
import { endpoint, requireDataLink, tokenHeader } from './dataPlane'
import { noteClock } from './sandboxClock'

export interface SandboxDirEntry {
  name: string
  /**
   * May be missing; isAgentFolder then goes by the name, and the listing builds the path from the
   * folder.
   */
  path?: string
  type?: string
  size?: string
  modifiedTime?: string
  permissions?: string
  symlinkTarget?: string
}

/** The agent's own folder is none of the user's files. */
const isAgentFolder = (entry: SandboxDirEntry) =>
  entry.path ? entry.path.startsWith('/workspace/.spindrel') : entry.name === '.spindrel'

async function readFailure(response: Response): Promise<{ code: string; message: string }> {
  // A body that isn't JSON, or is null, gives empty texts, so the status can still be reported.
  const body = (await response.json().catch(() => ({}))) as Record<string, unknown> | null
  const text = (value: unknown) => (typeof value === 'string' ? value : '')
  return { code: text(body?.code), message: text(body?.message) }
}

/** A missing folder lists as empty. */
export async function listDir(
  link: string,
  path: string,
  token: string,
): Promise<SandboxDirEntry[]> {
  requireDataLink(link)
  // For "8080-abc.example.com" the port is "8080" and the id "abc"; a part that is absent sends no
  // header.
  const { port, sandboxId } = parseDataLinkHost(link)
  const response = await fetch(endpoint(link, 'filesystem.Filesystem/ListDir'), {
    method: 'POST',
    headers: {
      'content-type': 'application/json',
      'connect-protocol-version': '1',
      ...tokenHeader(token),
      ...(sandboxId && { 'e2b-sandbox-id': sandboxId }),
      ...(port && { 'e2b-sandbox-port': port }),
    },
    body: JSON.stringify({ path, depth: 1 }),
  })
  // Comes before the status checks, as failed replies carry a date too.
  noteClock(link, response)
  if (response.status === 404) return []
  if (!response.ok) {
    const { code, message } = await readFailure(response)
    // A missing folder can also come with another status, so the code and the message are looked
    // at as well.
    if (code === 'not_found' || /path not found|no such file or directory/i.test(message)) return []
    const detail = message && ` - ${message}`
    throw new Error(`ListDir failed: ${response.status} ${response.statusText}${detail}`)
  }
  const { entries = [] } = (await response.json()) as { entries?: SandboxDirEntry[] }
  return entries.filter((entry) => !isAgentFolder(entry))
}
