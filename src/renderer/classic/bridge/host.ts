import type { BridgeApi } from '../../../shared/bridgeApi'

/** Pages with an older bridge lack some of it. */
export const host = (): Partial<BridgeApi> => window.api ?? {}
