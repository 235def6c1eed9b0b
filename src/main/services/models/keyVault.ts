import path from 'node:path'
import { getShell } from '../../../shell'
import { homeFolders } from '../home/homeFolders'
import { messageOf } from '../localRuntime/codedError'
import { hostLog } from '../log/hostLog'
import { createCustomModelVault } from './customModelVault'
import type { CustomModelVault, ModelKeys } from './customModelVault'

export const CUSTOM_MODEL_VAULT_FILENAME = 'custom-model-credentials.json'

let vault: CustomModelVault | undefined

/** The one vault of this program. */
export const getCustomModelVault = (): CustomModelVault =>
  (vault ??= createCustomModelVault({
    filename: path.join(homeFolders.appData(), CUSTOM_MODEL_VAULT_FILENAME),
    encryption: getShell().secrets,
  }))

/** Keys that can't be read, as after a move to another machine, must not stop tasks that need none. */
export const keysForRuntime = (): Promise<ModelKeys> =>
  getCustomModelVault()
    .snapshot()
    .catch((error: unknown) => {
      hostLog.warn('[customModels] the runtime gets no keys:', messageOf(error))
      return {}
    })
