import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../files/writeWhole'
import type { CommandRunner } from './run'

const SERVICE = 'quenloft-secrets'
export const PLAIN_BACKEND = 'basic_text'

export interface KeyStore {
  backend: string
  /** Undefined when no key is kept; throws when the store can't be asked. */
  read(): Promise<string | undefined>
  write(key: string): Promise<void>
}

interface ToolFailure {
  status?: number
  stderr?: Buffer
}

const DPAPI = (action: 'Protect' | 'Unprotect') => `Add-Type -AssemblyName System.Security
$data = [Convert]::FromBase64String([Console]::In.ReadToEnd().Trim())
$scope = [System.Security.Cryptography.DataProtectionScope]::CurrentUser
[Convert]::ToBase64String([System.Security.Cryptography.ProtectedData]::${action}($data, $null, $scope))`

const readFile = (file: string) => (existsSync(file) ? readFileSync(file, 'utf8') : undefined)

/** Without a key store of the system the key lies in a file that only the user may read. */
const plainStore = (file: string): KeyStore => ({
  backend: PLAIN_BACKEND,
  read: async () => readFile(file),
  write: async (key) => writeWhole(file, key),
})

function systemStore(platform: NodeJS.Platform, folder: string, commands: CommandRunner): KeyStore {
  const run = async (command: string, args: string[], input?: string) =>
    (await commands.run(command, args, input)).toString().trim()
  /** The tools fail as well when there is just no such entry. */
  const lookUp = async (
    isMissing: (failure: ToolFailure) => boolean,
    ...call: [string, string[]]
  ) => {
    try {
      return (await run(...call)) || undefined
    } catch (error) {
      if (isMissing(error as ToolFailure)) return undefined
      throw error
    }
  }

  if (platform === 'darwin')
    return {
      backend: 'keychain',
      read: () =>
        lookUp(({ status }) => status === 44, 'security', [
          'find-generic-password',
          '-s',
          SERVICE,
          '-w',
        ]),
      // Told on standard input, since every user of the machine can see arguments.
      async write(key) {
        const entry = `-a ${SERVICE} -s ${SERVICE} -w ${key}`
        await run('security', ['-i'], `add-generic-password -U ${entry}\n`)
      },
    }

  if (platform === 'win32') {
    const file = path.join(folder, 'secrets.dpapi')
    const protect = (action: 'Protect' | 'Unprotect', data: string) =>
      run('powershell', ['-NoProfile', '-Command', DPAPI(action)], data)
    return {
      backend: 'dpapi',
      async read() {
        const sealed = readFile(file)
        return sealed && protect('Unprotect', sealed)
      },
      write: async (key) => writeWhole(file, await protect('Protect', key)),
    }
  }

  return {
    backend: 'libsecret',
    read: () =>
      lookUp(({ status, stderr }) => status === 1 && !stderr?.toString().trim(), 'secret-tool', [
        'lookup',
        'service',
        SERVICE,
      ]),
    async write(key) {
      await run('secret-tool', ['store', '--label', SERVICE, 'service', SERVICE], key)
    },
  }
}

/** The best one first. */
export const keyStores = (
  platform: NodeJS.Platform,
  folder: string,
  commands: CommandRunner,
): KeyStore[] => [
  systemStore(platform, folder, commands),
  plainStore(path.join(folder, 'secrets.key')),
]
