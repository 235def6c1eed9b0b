import { compileCidr4 } from './ipv4'
import { compileCidr6 } from './ipv6'

const v4 = (...ranges: string[]) => ranges.map(compileCidr4)
const v6 = (...ranges: string[]) => ranges.map(compileCidr6)

/** Link-local, metadata, reserved, documentation and multicast addresses. */
export const IPV4_ALWAYS_BLOCKED = v4(
  '0.0.0.0/8',
  '169.254.0.0/16',
  '100.100.100.200/32',
  '192.0.0.0/24',
  '192.0.2.0/24',
  '192.88.99.0/24',
  '198.18.0.0/15',
  '198.51.100.0/24',
  '203.0.113.0/24',
  '224.0.0.0/3',
)
export const IPV4_PRIVATE = v4(
  '127.0.0.0/8',
  '10.0.0.0/8',
  '172.16.0.0/12',
  '192.168.0.0/16',
  '100.64.0.0/10',
)
/** A name may lead into a private network: companies resolve their own names so. */
export const IPV4_RESOLVED_BLOCKED = v4('169.254.0.0/16', '100.100.100.200/32', '0.0.0.0/8')
export const IPV4_LOOPBACK = v4('127.0.0.0/8')

export const IPV6_ALWAYS_BLOCKED = v6(
  '::/128',
  'fe80::/10',
  'ff00::/8',
  '64:ff9b::/96',
  '2001:db8::/32',
  'fd00:ec2::254/128',
  '100:100:100:200::1/128',
)
export const IPV6_PRIVATE = v6('::1/128', 'fc00::/7')
export const IPV6_RESOLVED_BLOCKED = v6(
  'fe80::/10',
  'fd00:ec2::254/128',
  '100:100:100:200::1/128',
  '::/128',
)
export const IPV6_LOOPBACK = v6('::1/128')

/** Names under which public clouds serve the credentials of a machine. */
export const BLOCKED_HOSTNAMES = new Set([
  'metadata',
  'instance-data',
  'metadata.google.internal',
  'metadata.goog',
  'instance-data.ec2.internal',
])
