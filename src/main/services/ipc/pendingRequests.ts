import { FLAT_METHODS } from '../../../shared/flatMethods'
import { SERVICE_DESCRIPTORS } from '../../../shared/serviceDescriptors'
import { handleChecked, isHandled } from './registry'

const described = Object.entries(SERVICE_DESCRIPTORS).flatMap(([namespace, methods]) =>
  methods.map((method) => `${namespace}:${method}`),
)
const flat = Object.values(FLAT_METHODS).map(([channel]) => channel)

/** The page expects no rejection of these, but a record that tells the failure. */
function failLater(channel: string) {
  const text = `${channel}: not available yet in this version`
  return { success: false, ok: false, error: text, message: text }
}

/** Whatever the page can ask for and no service answers yet says so; it never pretends success. */
export function registerPendingRequests(): void {
  for (const channel of new Set([...described, ...flat]))
    if (!isHandled(channel)) handleChecked(channel, async () => failLater(channel))
}
