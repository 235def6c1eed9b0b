import { toIpcErrorEnvelope } from '../../../shared/ipcError'
import { isEnvelopedNamespace, SERVICE_DESCRIPTORS } from '../../../shared/serviceDescriptors'
import { getShell } from '../../../shell'
import type { RequestHandler } from '../../../shell'
import { registerDisposers } from './disposers'
import type { Disposer } from './disposers'
import { logIpcError } from './ipcErrorLog'
import { validateSender } from './senderRule'

/** A record of functions; each member becomes the request channel `namespace:member`. */
export type HostService = Record<string, (...args: any[]) => unknown>

const ENVELOPED_CHANNELS = new Set(
  Object.entries(SERVICE_DESCRIPTORS)
    .filter(([namespace]) => isEnvelopedNamespace(namespace))
    .flatMap(([namespace, methods]) => methods.map((method) => `${namespace}:${method}`)),
)

/** Every channel of the host goes through here, so that every one checks its sender. */
export function handleChecked(channel: string, run: (...args: any[]) => unknown): void {
  const handler: RequestHandler = ({ frame }, ...args) =>
    validateSender(frame) ? run(...args) : null
  getShell().channels.handle(channel, handler)
}

const enveloped =
  (channel: string, member: (...args: any[]) => unknown) =>
  async (...args: unknown[]) => {
    try {
      return await member(...args)
    } catch (error) {
      logIpcError(channel, error)
      return toIpcErrorEnvelope(error)
    }
  }

export function registerServices(services: Record<string, HostService>): void {
  for (const [namespace, { dispose, ...members }] of Object.entries(services)) {
    if (dispose) registerDisposers(dispose as Disposer)
    for (const [name, member] of Object.entries(members)) {
      const channel = `${namespace}:${name}`
      handleChecked(channel, ENVELOPED_CHANNELS.has(channel) ? enveloped(channel, member) : member)
    }
  }
}
