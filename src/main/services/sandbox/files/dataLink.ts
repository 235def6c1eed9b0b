import { setTimeout as wait } from 'node:timers/promises'
import { SandboxFileError } from './fileError'

export const SANDBOX_DATA_LINK_MISSING = '沙箱连接尚未就绪（未取得数据面地址），请稍后重试'

/** Only in these states may a missing address still arrive. */
const CONNECTING_STATES = ['connecting', 'reconnecting']
const FILE_READ_DATA_LINK_WAIT_MS = 3_000

/** What file access needs of a cloud session client. */
export interface DataLinkSource {
  getDataEndpoint(): string
  getSandboxToken(): string
  getConnectionState(): string
}

export const isDataLinkReady = (link: unknown): link is string =>
  typeof link === 'string' && /^https?:\/\/\S/i.test(link)

async function waitForDataLink(
  readLink: () => string,
  readState: () => string,
  { waitMs = 5_000, intervalMs = 100 } = {},
): Promise<string> {
  const deadline = Date.now() + waitMs
  while (!isDataLinkReady(readLink())) {
    if (Date.now() >= deadline || !CONNECTING_STATES.includes(readState())) return ''
    await wait(intervalMs)
  }
  return readLink()
}

export async function resolveReadyDataLink(source: DataLinkSource): Promise<string> {
  const link = await waitForDataLink(source.getDataEndpoint, source.getConnectionState, {
    waitMs: FILE_READ_DATA_LINK_WAIT_MS,
  })
  if (!link) throw new SandboxFileError('NOT_READY', SANDBOX_DATA_LINK_MISSING)
  return link
}

/** The first label of the host name is `<port>-<sandbox id>`, or the sandbox id alone. */
export function parseDataLinkHost(link: string): { port?: string; sandboxId?: string } {
  if (!URL.canParse(link)) return {}
  const label = new URL(link).hostname.split('.')[0]!
  const hyphen = label.indexOf('-')
  if (hyphen < 0) return { sandboxId: label }
  return { port: label.slice(0, hyphen), sandboxId: label.slice(hyphen + 1) }
}
