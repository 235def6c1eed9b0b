/**
 * Reads IPv4 text into unsigned 32-bit numbers and tests them against ranges kept as base and
 * mask. Ranges go through the same parser as addresses, so both sides compare as plain numbers.
 */
interface Ipv4Range {
  base: number
  mask: number
}

function parsePart(part: string): number {
  if (/^0x[0-9a-f]+$/i.test(part)) return parseInt(part, 16)
  if (/^0[0-7]+$/.test(part)) return parseInt(part, 8)
  return /^(0|[1-9]\d*)$/.test(part) ? Number(part) : NaN
}

/** As lenient as the system's own conversion, which takes 127.1 and 2130706433 for 127.0.0.1. */
export function parseIpv4(host: string): number | undefined {
  const parts = host.split('.').map(parsePart)
  if (parts.length > 4 || parts.some(Number.isNaN)) return undefined
  const last = parts.pop()!
  // The last part fills all bytes that are left: in 127.1 it may reach 256 ** 3 - 1, and the sum
  // is 127 * 256 ** 3 + 1 = 2130706433.
  if (parts.some((part) => part > 255) || last >= 256 ** (4 - parts.length)) return undefined
  return parts.reduce((sum, part, index) => sum + part * 256 ** (3 - index), last)
}

export function compileCidr4(range: string): Ipv4Range {
  const [address, prefix] = range.split('/') as [string, string]
  // Shift counts wrap at 32, so /0 would otherwise give a full mask; `>>> 0` makes the signed
  // result unsigned.
  const mask = Number(prefix) === 0 ? 0 : (0xffffffff << (32 - Number(prefix))) >>> 0
  return { base: (parseIpv4(address)! & mask) >>> 0, mask }
}

export const inCidr4 = (address: number, ranges: Ipv4Range[]) =>
  ranges.some(({ base, mask }) => (address & mask) >>> 0 === base)
