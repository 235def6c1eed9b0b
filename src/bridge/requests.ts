import type { BridgePort } from '../shared/bridgePort'
import { FLAT_METHODS } from '../shared/flatMethods'
import { unwrapIpcResult } from '../shared/ipcError'
import { SERVICE_DESCRIPTORS } from '../shared/serviceDescriptors'

type Request = (...args: unknown[]) => Promise<unknown>

/** `namespace.method(...)` for every described method, with failures as they left the host. */
export function generatedMethods(port: BridgePort): Record<string, Record<string, Request>> {
  const requestsOf = (namespace: string, methods: readonly string[]) =>
    Object.fromEntries(
      methods.map((method): [string, Request] => [
        method,
        async (...args) => unwrapIpcResult(await port.invoke(`${namespace}:${method}`, ...args)),
      ]),
    )
  return Object.fromEntries(
    Object.entries(SERVICE_DESCRIPTORS).map(([namespace, methods]) => [
      namespace,
      requestsOf(namespace, methods),
    ]),
  )
}

/** What a request sends when it isn't the arguments as given. */
const SHAPED: Partial<Record<keyof typeof FLAT_METHODS, (argument: unknown) => unknown>> = {
  cleanupTaskWorkspace: (taskId) => ({ taskId }),
  pellorySetEnabled: (enabled) => ({ enabled }),
  pelloryConnect: (params) => params ?? {},
  pickImportSkillSource: (options) => options ?? {},
}

export function flatMethods(port: BridgePort): Record<string, Request> {
  return Object.fromEntries(
    Object.entries(FLAT_METHODS).map(([name, [channel, count]]): [string, Request] => {
      const shape = SHAPED[name as keyof typeof FLAT_METHODS]
      if (shape) return [name, (argument) => port.invoke(channel, shape(argument))]
      return [name, (...args) => port.invoke(channel, ...args.slice(0, count))]
    }),
  )
}
