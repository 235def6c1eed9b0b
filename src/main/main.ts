import path from 'node:path'
import { APP_NAME } from '../shared/constants'
import { describeStartFailure } from '../shared/errors/startFailure'
import { installShell } from '../shell'
import { createBrowserShell } from '../shell/browserShell'
import { PROGRAM_FOLDER } from './app/programFile'
import { startHost } from './app/startHost'

const shell = createBrowserShell({ appRoot: path.dirname(PROGRAM_FOLDER) })
installShell(shell)

try {
  startHost()
} catch (error) {
  // No log and no window exist yet, so the user is told directly.
  shell.dialogs.error(APP_NAME, describeStartFailure(error as Error))
  shell.app.exit(1)
}
