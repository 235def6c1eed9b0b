import { request } from 'node:http'
import path from 'node:path'
import { PROGRAM_FOLDER } from '../../src/main/app/programFile'
import { startHost } from '../../src/main/app/startHost'
import { setModelNetwork } from '../../src/main/services/models/modelNetwork'
import { installShell } from '../../src/shell'
import { createBrowserShell } from '../../src/shell/browserShell'

/**
 * The program as tests of model services need it: it takes services on this machine, and keeps keys
 * though there is no key store. Both are out of the reach of the program that users start.
 */
const shell = createBrowserShell({ appRoot: path.dirname(PROGRAM_FOLDER) })
installShell({
  ...shell,
  secrets: { ...shell.secrets, backend: async () => 'key store of the tests' },
})
setModelNetwork({ validateUrl: async () => {}, request })
startHost()
