import { DEBUG_FLAGS_CHANNEL, SET_LOCALE_CHANNEL } from '../../shared/constants'
import type { DirectRequests } from '../../shared/hostServices'
import { getShell } from '../../shell'
import { getMainLocale, setMainLocale } from '../services/config/hostLocale'
import { handleChecked } from '../services/ipc/registry'
import { validateSender } from '../services/ipc/senderRule'
import { openLogsFolder } from '../services/logArchive/openLogsFolder'
import { appendChatReplayDiag, chatReplayDiagFilePath } from '../services/log/chatReplayDiag'
import { debugFlagsFilePath, readDebugFlags } from '../services/log/debugFlags'
import { buildAppMenu } from './appMenu'
import { windowExpandedState } from './mainWindow'

const requests: DirectRequests = {
  'window:getState': async () => windowExpandedState(),
  'diag:chatReplay': async (entry) => {
    appendChatReplayDiag(entry)
    return true
  },
  'diag:chatReplayPath': async () => chatReplayDiagFilePath(),
  'app:getLocale': async () => getMainLocale(),
  'app:openLogsFolder': openLogsFolder,
}

/** The few channels that belong to no service. */
export function registerDirectChannels(allowDevTools: boolean): void {
  const { channels } = getShell()
  for (const [channel, answer] of Object.entries(requests)) handleChecked(channel, answer)
  channels.onSync(DEBUG_FLAGS_CHANNEL, ({ frame }) =>
    validateSender(frame) ? { ...readDebugFlags(), configPath: debugFlagsFilePath() } : null,
  )
  channels.onMessage(SET_LOCALE_CHANNEL, ({ frame }, locale: string) => {
    if (validateSender(frame)) buildAppMenu(setMainLocale(locale), allowDevTools)
  })
}
