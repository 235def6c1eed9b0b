import { lookup } from 'node:dns/promises'
import { isIP } from 'node:net'

const CLOSED_NETWORKS = new Set([0, 9, 10, 11, 21, 30, 127])

function isPublicIpv4(address: string): boolean {
  const [first = 0, second = 0] = address.split('.').map(Number)
  if (CLOSED_NETWORKS.has(first) || first >= 224) return false
  if (first === 100) return second < 64 || second > 127
  if (first === 169) return second !== 254
  if (first === 172) return second < 16 || second > 31
  if (first === 192) return second !== 0 && second !== 168
  if (first === 198) return ![18, 19, 51].includes(second)
  return first !== 203 || second !== 0
}

const isPublicIpv6 = (address: string) =>
  /^[23][0-9a-f]{3}:/i.test(address) && !/^2001:db8:/i.test(address)

export function isPublicModelAddress(address: string): boolean {
  const version = isIP(address)
  return version === 4 ? isPublicIpv4(address) : version === 6 && isPublicIpv6(address)
}

function parse(text: string): URL {
  try {
    return new URL(text)
  } catch {
    throw new Error('请输入有效的 HTTPS Base URL')
  }
}

/** Fails with a text for the user unless the address is one of a public HTTPS service. */
export async function validateCustomModelUrl(text: string): Promise<void> {
  const { protocol, username, password, hostname, href } = parse(text)
  // An empty query counts too: it would swallow the path that is put behind the address.
  if (protocol !== 'https:' || username || password || /[?#]/.test(href))
    throw new Error('Base URL 必须为 HTTPS，且不能包含账号、查询参数或片段')
  const found = await lookup(hostname.replace(/^\[|\]$/g, ''), { all: true }).catch(() => {
    throw new Error('模型服务域名无法解析')
  })
  if (found.length === 0 || !found.every(({ address }) => isPublicModelAddress(address)))
    throw new Error('暂不允许本机或内网模型地址，请使用公网 HTTPS 服务')
}
