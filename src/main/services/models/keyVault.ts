import path from 'node:path'
import { messageOf } from '../../../shared/messageOf'
import { getShell } from '../../../shell'
import { homeFolders } from '../home/homeFolders'
import { within } from '../localRuntime/within'
import { hostLog } from '../log/hostLog'
import { createCustomModelVault } from './customModelVault'
import type { CustomModelVault, ModelKeys } from './customModelVault'

const CUSTOM_MODEL_VAULT_FILENAME = 'custom-model-credentials.json'
/** The system may be asking the user for the password of the key store. */
const PATIENCE_MS = 10_000

let vault: CustomModelVault | undefined

/** The one vault of this program. */
export const getCustomModelVault = (): CustomModelVault =>
  (vault ??= createCustomModelVault({
    filename: path.join(homeFolders.appData(), CUSTOM_MODEL_VAULT_FILENAME),
    encryption: getShell().secrets,
  }))

/**
 * The keys as a starting runtime gets them. Ones that can't be read, as after a move to another machine,
 * must not stop tasks that need none; `onLate` hears when they can be read after all.
 */
export async function keysForRuntime(
  onLate: () => void,
  patienceMs = PATIENCE_MS,
): Promise<ModelKeys> {
  const reading = getCustomModelVault().snapshot()
  let isLate = false
  reading.then(
    () => isLate && onLate(),
    () => {},
  )
  try {
    return await within(reading, patienceMs, () => new Error('the key store does not answer yet'))
  } catch (error) {
    isLate = true
    hostLog.warn('[customModels] the runtime starts without keys:', messageOf(error))
    return {}
  }
}
