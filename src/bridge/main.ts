import type { BridgePort } from '../shared/bridgePort'
import { DEBUG_FLAGS_CHANNEL } from '../shared/constants'
import { createEvents } from './pushEvents'
import { flatMethods, generatedMethods } from './requests'
import { specialMethods } from './specialMethods'

function readDebugFlags(port: BridgePort): unknown {
  try {
    return port.sendSync(DEBUG_FLAGS_CHANNEL) ?? {}
  } catch {
    return {}
  }
}

/** Gives the main window's page its API, before any of its own scripts runs. */
export function installBridge(port: BridgePort): void {
  const api = {
    ...generatedMethods(port),
    events: createEvents(port),
    ...flatMethods(port),
    ...specialMethods(port),
  }
  port.expose('api', api)
  port.expose('spindrel', api)
  port.expose('__crvDebugFlags', readDebugFlags(port))
}
