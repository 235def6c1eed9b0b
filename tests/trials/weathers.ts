import type { Faults } from '../../services/faults'

/** Long enough to do something else during an upload. */
export const HARDLY_MOVING: Faults = { delayMs: 5_000 }

/** What the services may be like while a message is on its way. */
export const WEATHERS: Record<string, Faults> = {
  well: {},
  slow: { delayMs: 1_500 },
  'listing files slowly': { listingMs: 4_000 },
  'failing a while': { status: { path: '/zobrin', status: 503, times: 8 } },
  'refusing files': { status: { path: '/storage', status: 403, times: 2 } },
  'losing an agent': { promptConnectionLost: 1 },
  'losing a reply': { promptReply: { status: 500, times: 1 } },
  'answering a message too late': { promptReply: { status: 504, times: 1 } },
  'breaking off as a message is taken': { promptReply: { status: 0, times: 1 } },
  'cutting an answer': { cutStreamAfter: 5 },
  'away after a cut': { cutStreamAfter: 5, streamStatus: { status: 503, times: 2 } },
  'falling silent': { aliveEveryMs: 200, stallStreamAfter: 5 },
}

/** Replaces all faults of services that listen there. */
export async function setWeather(origin: string, faults: Faults): Promise<void> {
  await fetch(`${origin}/control/faults`, { method: 'DELETE' })
  await fetch(`${origin}/control/faults`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(faults),
  })
}
