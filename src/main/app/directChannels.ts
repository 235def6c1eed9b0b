import { getShell } from '../../shell'
import { getMainLocale, setMainLocale } from '../services/config/hostLocale'
import { handleChecked } from '../services/ipc/registry'
import { validateSender } from '../services/ipc/senderRule'
import { appendChatReplayDiag, chatReplayDiagFilePath } from '../services/log/chatReplayDiag'
import { debugFlagsFilePath, readDebugFlags } from '../services/log/debugFlags'
import { buildAppMenu } from './appMenu'
import { windowExpandedState } from './mainWindow'

/** The few channels that belong to no service. */
export function registerDirectChannels(allowDevTools: boolean): void {
  const { channels } = getShell()
  handleChecked('window:getState', windowExpandedState)
  handleChecked('diag:chatReplay', (entry: unknown) => {
    appendChatReplayDiag(entry)
    return true
  })
  handleChecked('diag:chatReplayPath', chatReplayDiagFilePath)
  channels.onSync('diag:debugFlagsSync', ({ frame }) =>
    validateSender(frame) ? { ...readDebugFlags(), configPath: debugFlagsFilePath() } : null,
  )
  handleChecked('app:getLocale', getMainLocale)
  channels.onMessage('app:setLocale', ({ frame }, locale: string) => {
    if (validateSender(frame)) buildAppMenu(setMainLocale(locale), allowDevTools)
  })
}
