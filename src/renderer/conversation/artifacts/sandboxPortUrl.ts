// An agent that starts a server names it as it sees it. From here the server is reached by a host name of the sandbox.

const LOCAL_HOSTS = new Set(['localhost', '127.0.0.1', '0.0.0.0', '[::1]', '::1'])

const isSandboxLocal = ({ protocol, port, hostname }: URL) =>
  /^https?:$/.test(protocol) &&
  port !== '' &&
  (LOCAL_HOSTS.has(hostname) || hostname.endsWith('.localhost'))

/** Undefined when the link means no server of the sandbox, or the sandbox has no such names. */
export function rewriteSandboxPortUrl(link: string, dataLink: string): string | undefined {
  if (!URL.canParse(link) || !URL.canParse(dataLink)) return undefined
  const url = new URL(link)
  const { protocol, hostname } = new URL(dataLink)
  const [, sandbox] = /^\d+-([^.]+\..+)$/.exec(hostname) ?? []
  if (!isSandboxLocal(url) || !sandbox) return undefined
  return `${protocol}//${url.port}-${sandbox}${url.pathname}${url.search}${url.hash}`
}

async function resolveAddress(link: string, sessionKey?: string): Promise<string> {
  try {
    const rewritten = rewriteSandboxPortUrl(
      link,
      await window.api.sandbox.getDataEndpoint(sessionKey),
    )
    if (rewritten) return rewritten
    console.warn(
      '[sandboxPortUrl] localhost 链接改写失败（沙箱未连接或地址无效），按原地址打开:',
      link,
    )
  } catch (error) {
    console.warn('[sandboxPortUrl] 获取沙箱数据面地址失败，按原地址打开:', error)
  }
  return link
}

export async function openSandboxPortUrl(link: string, sessionKey?: string): Promise<void> {
  const address = await resolveAddress(link, sessionKey)
  await window.spindrel.openExternal(address).catch(() => {})
}
