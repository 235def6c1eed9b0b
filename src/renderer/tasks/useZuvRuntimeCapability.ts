import { computed, ref } from 'vue'
import type { ZuvRuntimeCapability } from '../../shared/push'

/** Whether tasks can run on this machine. */
export interface LocalCapability {
  available: boolean
  /** Why not, or how far the preparation is; in the host's language. */
  reason: string
  target: string
  version: string
  /** Not yet, but perhaps later. */
  recoverable: boolean
  preparing: boolean
  preparingMs: number
}

/** When nobody can tell: the start of the local session then reports its own failure. */
const UNKNOWN_ALLOW: LocalCapability = {
  available: true,
  reason: '',
  target: '',
  version: '',
  recoverable: true,
  preparing: false,
  preparingMs: 0,
}

const normalize = (record: Partial<ZuvRuntimeCapability>): LocalCapability => ({
  available: record.available === true,
  reason: record.reason ?? '',
  target: record.target ?? '',
  version: record.version ?? '',
  recoverable: record.recoverable === true,
  preparing: record.preparing === true,
  preparingMs: record.preparingMs ?? 0,
})

const capability = ref<LocalCapability>()
const states = {
  /** False until the first answer. */
  resolved: computed(() => capability.value !== undefined),
  localAvailable: computed(() => capability.value?.available === true),
  localRecoverable: computed(() => {
    const { available, recoverable } = capability.value ?? UNKNOWN_ALLOW
    return !available && recoverable
  }),
  localPreparing: computed(() => capability.value?.preparing === true),
  localUnavailableReason: computed(() => {
    const { available, reason } = capability.value ?? UNKNOWN_ALLOW
    return available ? '' : reason
  }),
}
let probing: Promise<LocalCapability> | undefined
let isListening = false

function listen(): void {
  if (isListening || !window.api?.events) return
  isListening = true
  window.api.events.on('sandbox:runtimeCapability', (record) => {
    if (record) capability.value = normalize(record)
  })
}

async function probe(): Promise<LocalCapability> {
  try {
    const record = await window.api?.sandbox.getZuvRuntimeCapability()
    return record ? normalize(record) : UNKNOWN_ALLOW
  } catch (error) {
    const { message } = error as Error
    console.warn('[useZuvRuntimeCapability] 能力探测失败，按放行处理:', message)
    return UNKNOWN_ALLOW
  }
}

/** Asks the host once, for everybody who asks meanwhile. */
function ensureCapability(force = false): Promise<LocalCapability> {
  if (capability.value && !force) return Promise.resolve(capability.value)
  probing ??= probe()
    .then((found) => (capability.value = found))
    .finally(() => (probing = undefined))
  return probing
}

/** One record for the whole page, which the host keeps current. */
export function useZuvRuntimeCapability() {
  listen()
  return { ...states, ensureCapability }
}
