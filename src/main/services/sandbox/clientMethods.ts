import type { ConnectRequest, RestoreRequest } from '../../../shared/hostServices'
import { getChatSessionCoord } from './coords/coordStore'
import { forwardNotification } from './notifications'
import type { ConnectInfo } from './sessionClient'
import { getSessionFor } from './sessionRegistry'

const defaultClient = () => getSessionFor()

/** The page names a place in two ways, as each of the two requests always did. */
const connectInfo = ({ runtimeInfo }: ConnectRequest): ConnectInfo => ({
  link: runtimeInfo.acpUrl,
  token: runtimeInfo.acpToken,
  runtimeId: runtimeInfo.runtimeId,
  sessionId: runtimeInfo.sessionId ?? '',
  sandboxId: runtimeInfo.sandboxId ?? '',
  dataEndpoint: runtimeInfo.sandboxDomain ?? '',
  onNotification: forwardNotification,
})

const restoreInfo = (request: RestoreRequest): ConnectInfo => ({
  link: request.baseUrl,
  token: request.acpToken || request.apiKey,
  runtimeId: request.runtimeId,
  sessionId: request.sessionId,
  sandboxId: request.sandboxId ?? '',
  dataEndpoint: request.sandboxDomain ?? '',
  onNotification: forwardNotification,
})

/** Methods that pass on to one cloud client: the default one, or that of the given key. */
export const clientMethods = {
  connect: async (request: ConnectRequest) => defaultClient().connect(connectInfo(request)),
  restoreSession: async (request: RestoreRequest) =>
    defaultClient().restoreSession(restoreInfo(request)),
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
  /** Also of a task whose session can't be opened, since its files may have to be put right for that. */
  getSandboxId: async (sessionKey = '') =>
    getSessionFor(sessionKey).getSandboxId() ||
    getChatSessionCoord(sessionKey, 'cloud')?.sandbox_id ||
    '',
  getRuntimeId: async (sessionKey?: string) => getSessionFor(sessionKey).getRuntimeId(),
  getDataEndpoint: async (sessionKey?: string) => getSessionFor(sessionKey).getDataEndpoint(),
  getSandboxToken: async (sessionKey?: string) => getSessionFor(sessionKey).getSandboxToken(),
}
