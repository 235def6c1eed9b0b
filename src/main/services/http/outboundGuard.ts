/*
 * Decides whether the host may send a request to a URL, first by its text and then, for names, by
 * the addresses they resolve to. checkOutboundUrl is the base of both asynchronous checks, which
 * do a lookup only after it has passed. They differ in strictness: one lets names lead into
 * private networks, the other accepts public addresses only. A refusal is returned with its
 * reason, not thrown.
 */
import { lookup } from 'node:dns/promises'
import {
  BLOCKED_HOSTNAMES,
  IPV4_ALWAYS_BLOCKED,
  IPV4_LOOPBACK,
  IPV4_PRIVATE,
  IPV4_RESOLVED_BLOCKED,
  IPV6_ALWAYS_BLOCKED,
  IPV6_LOOPBACK,
  IPV6_PRIVATE,
  IPV6_RESOLVED_BLOCKED,
} from './addressRanges'
import { inCidr4, parseIpv4 } from './ipv4'
import { extractEmbeddedIpv4, inCidr6, parseIpv6 } from './ipv6'

type GuardResult = { ok: true } | { ok: false; reason: string }

/**
 * 'blocked' is refused under any setting, 'private' unless private networks are allowed.
 */
type LiteralClass = 'blocked' | 'private' | 'public'

/**
 * Strict until configured. It is read at each call, so a change applies from the next check on.
 */
let allowPrivateNetwork = false

export function configureOutboundGuard(options: { allowPrivateNetwork: boolean }): void {
  allowPrivateNetwork = Boolean(options.allowPrivateNetwork)
}

const refuse = (reason: string): GuardResult => ({ ok: false, reason })

/**
 * Without its brackets an IPv6 host can be parsed, and without the final dot 'metadata.' matches
 * the blocked name.
 */
const normalizeHostname = (host: string) =>
  host.replace(/^\[/, '').replace(/\]$/, '').replace(/\.$/, '').toLowerCase()

const isLocalhostName = (host: string) => host === 'localhost' || host.endsWith('.localhost')

function classifyIpv4(address: number): LiteralClass {
  if (inCidr4(address, IPV4_ALWAYS_BLOCKED)) return 'blocked'
  return inCidr4(address, IPV4_PRIVATE) ? 'private' : 'public'
}

/** Undefined for a name. */
function classifyLiteralIp(host: string): LiteralClass | undefined {
  const ipv4 = parseIpv4(host)
  if (ipv4 !== undefined) return classifyIpv4(ipv4)
  if (!host.includes(':')) return undefined
  const ipv6 = parseIpv6(host)
  // A host with a colon cannot be a name, so one that does not parse is refused rather than passed
  // on as a name.
  if (!ipv6) return 'blocked'
  const embedded = extractEmbeddedIpv4(ipv6)
  if (embedded !== undefined) return classifyIpv4(embedded)
  if (inCidr6(ipv6, IPV6_ALWAYS_BLOCKED)) return 'blocked'
  return inCidr6(ipv6, IPV6_PRIVATE) ? 'private' : 'public'
}

/**
 * Milder than the check of a literal: of the private ranges only loopback counts here, and only
 * while private networks are forbidden.
 */
function isBlockedResolvedIp(address: string): boolean {
  const ipv6 = parseIpv6(address)
  const ipv4 = parseIpv4(address) ?? (ipv6 && extractEmbeddedIpv4(ipv6))
  if (ipv4 !== undefined)
    return (
      inCidr4(ipv4, IPV4_RESOLVED_BLOCKED) || (!allowPrivateNetwork && inCidr4(ipv4, IPV4_LOOPBACK))
    )
  // An answer that is neither kind of address counts as blocked.
  if (!ipv6) return true
  return (
    inCidr6(ipv6, IPV6_RESOLVED_BLOCKED) || (!allowPrivateNetwork && inCidr6(ipv6, IPV6_LOOPBACK))
  )
}

/** Judges an address by its text alone. */
export function checkOutboundUrl(url: string, allowsPrivate = allowPrivateNetwork): GuardResult {
  // Despite the type a caller may pass undefined, as httpService does for missing params.
  if (!url || typeof url !== 'string') return refuse('请求 URL 为空')
  if (!URL.canParse(url)) return refuse('非法的请求 URL')
  const { protocol, hostname } = new URL(url)
  if (protocol !== 'http:' && protocol !== 'https:') return refuse(`不支持的协议: ${protocol}`)
  const host = normalizeHostname(hostname)
  if (!host) return refuse('请求 URL 缺少主机名')
  if (BLOCKED_HOSTNAMES.has(host)) return refuse(`禁止访问云元数据 / 内部服务地址: ${host}`)
  const literal = classifyLiteralIp(host)
  if (literal === 'blocked') return refuse(`禁止访问链路本地 / 元数据 / 保留地址: ${host}`)
  if (allowsPrivate) return { ok: true }
  if (literal === 'private') return refuse(`禁止访问回环 / 私网地址: ${host}`)
  return isLocalhostName(host) ? refuse(`禁止访问本机地址: ${host}`) : { ok: true }
}

/** Judges also what the host name resolves to. */
export async function checkOutboundUrlResolved(url: string): Promise<GuardResult> {
  const result = checkOutboundUrl(url)
  if (!result.ok) return result
  const host = normalizeHostname(new URL(url).hostname)
  // A literal has been judged in full already. A localhost name gets this far only when private
  // networks are allowed, as it is refused above otherwise.
  if (classifyLiteralIp(host) || isLocalhostName(host)) return result
  // A name that does not resolve fails by itself when the request is sent.
  const addresses = await lookup(host, { all: true, verbatim: true }).catch(() => [])
  // One forbidden address among several is enough, since the connection may use any of them.
  const hit = addresses.find(({ address }) => isBlockedResolvedIp(address))
  return hit ? refuse(`域名 ${host} 解析到被禁止的地址 ${hit.address}`) : result
}

/** For addresses that an agent wrote: only the public network will do, in every build. */
export async function checkPublicUrl(url: string): Promise<GuardResult> {
  // The explicit false overrides the setting, so loopback, private addresses and localhost names
  // are refused here even where the host itself may use them.
  const result = checkOutboundUrl(url, false)
  if (!result.ok) return result
  const host = normalizeHostname(new URL(url).hostname)
  if (classifyLiteralIp(host)) return result
  const addresses = await lookup(host, { all: true, verbatim: true }).catch(() => [])
  const hit = addresses.find(({ address }) => classifyLiteralIp(address) !== 'public')
  return hit ? refuse(`域名 ${host} 解析到被禁止的地址 ${hit.address}`) : result
}
