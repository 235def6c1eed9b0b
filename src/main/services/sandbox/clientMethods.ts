import type { ConnectInfo } from './cloud/clientCore'
import { forwardNotification } from './notifications'
import { getSessionFor } from './sessionRegistry'

const defaultClient = () => getSessionFor()

const listened = (info: ConnectInfo): ConnectInfo => ({
  ...info,
  onNotification: forwardNotification,
})

/** Methods that pass on to one cloud client: the default one, or that of the given key. */
export const clientMethods = {
  connect: async (info: ConnectInfo) => defaultClient().connect(listened(info)),
  restoreSession: async (info: ConnectInfo) => defaultClient().restoreSession(listened(info)),
  pauseAndReconnect: async () => defaultClient().pauseAndReconnect(),
  forceEndPrompt: async (reason?: string) => defaultClient().forceEndPrompt(reason),
  setModel: async (modelId: string) => defaultClient().setModel(modelId),
  updateSession: async (patch: object) => defaultClient().updateSession(patch),
  getConnectionState: async () => defaultClient().getConnectionState(),
  getSessionId: async () => defaultClient().getSessionId(),
  isPrompting: async () => defaultClient().isPrompting(),
  isSessionExpired: async () => defaultClient().isSessionExpired(),
  getCurrentDialogueId: async () => defaultClient().getCurrentDialogueId(),
  getLastHttpError: async () => defaultClient().getLastHttpError(),
  getSandboxId: async (sessionKey?: string) => getSessionFor(sessionKey).getSandboxId(),
  getRuntimeId: async (sessionKey?: string) => getSessionFor(sessionKey).getRuntimeId(),
  getDataEndpoint: async (sessionKey?: string) => getSessionFor(sessionKey).getDataEndpoint(),
  getSandboxToken: async (sessionKey?: string) => getSessionFor(sessionKey).getSandboxToken(),
}
