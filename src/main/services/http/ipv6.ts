/*
 * Reads IPv6 text into eight 16-bit groups and compares these with ranges, group by group. A
 * dotted ending is first rewritten as two groups, so the rest handles one notation. Text that is
 * no address gives undefined.
 */
import { parseIpv4 } from './ipv4'

interface Ipv6Range {
  groups: number[]
  prefix: number
}

const parseGroups = (text: string): number[] =>
  text === ''
    ? []
    : text.split(':').map((group) => (/^[0-9a-f]{1,4}$/i.test(group) ? parseInt(group, 16) : NaN))

/** A dotted quad at the end as two hexadecimal groups. */
function withoutQuad(text: string): string | undefined {
  const quad = /:(\d+\.\d+\.\d+\.\d+)$/.exec(text)?.[1]
  if (!quad) return text
  const value = parseIpv4(quad)
  if (value === undefined) return undefined
  const groups = `${(value >>> 16).toString(16)}:${(value & 0xffff).toString(16)}`
  return text.slice(0, -quad.length) + groups
}

/** The eight groups of an address. */
export function parseIpv6(host: string): number[] | undefined {
  // Cuts off a zone, as in 'fe80::1%eth0'.
  const text = withoutQuad(host.split('%')[0]!)
  if (!text?.includes(':')) return undefined
  const sides = text.split('::')
  if (sides.length > 2) return undefined
  const [head, tail] = [parseGroups(sides[0]!), parseGroups(sides[1] ?? '')]
  const count = head.length + tail.length
  if ([...head, ...tail].some(Number.isNaN)) return undefined
  if (sides.length === 1) return count === 8 ? head : undefined
  // '::' has to stand for at least one group, hence at most seven others. 'fe80::1' has two and
  // gets six zeros between them.
  return count <= 7 ? [...head, ...Array<number>(8 - count).fill(0), ...tail] : undefined
}

/** The IPv4 address that a mapped or compatible address carries. */
export function extractEmbeddedIpv4(groups: number[]): number | undefined {
  const isZero = (count: number) => groups.slice(0, count).every((group) => group === 0)
  const [, , , , , fifth, high, low] = groups as [
    number,
    number,
    number,
    number,
    number,
    number,
    number,
    number,
  ]
  const isMapped = isZero(5) && fifth === 0xffff
  // '::' and '::1' are addresses in their own right, so with `high` at 0 a `low` of 0 or 1 carries
  // no IPv4 address.
  const isCompatible = isZero(6) && (high !== 0 || low > 1)
  return isMapped || isCompatible ? high * 65536 + low : undefined
}

export function compileCidr6(range: string): Ipv6Range {
  const [address, prefix] = range.split('/') as [string, string]
  return { groups: parseIpv6(address)!, prefix: Number(prefix) }
}

const agrees = (address: number[], { groups, prefix }: Ipv6Range) =>
  groups.every((group, index) => {
    // For fe80::/10 the first group counts with 10 bits, mask 0xffc0. Later groups get 0 bits and
    // mask 0, so they agree with anything.
    const bits = Math.min(16, Math.max(0, prefix - index * 16))
    const mask = (0xffff << (16 - bits)) & 0xffff
    return (group & mask) === (address[index]! & mask)
  })

export const inCidr6 = (address: number[], ranges: Ipv6Range[]) =>
  ranges.some((range) => agrees(address, range))
