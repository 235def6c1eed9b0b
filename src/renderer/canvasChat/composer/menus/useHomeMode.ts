import { ref, watch } from 'vue'

export interface ModeOption {
  id: string
  label: string
  desc: string
  tag?: string
  tools?: string[]
}

const KEY = 'qf_home_mode'
const DEFAULT_MODE = 'Craft'

function readStored(): string {
  try {
    return sessionStorage.getItem(KEY) || DEFAULT_MODE
  } catch {
    return DEFAULT_MODE
  }
}

/** The composer's mode, kept for as long as the window lives. */
export function useHomeMode(initialMode: () => string) {
  const mode = ref(initialMode() || readStored())
  watch(initialMode, (id) => {
    if (id) mode.value = id
  })
  return {
    mode,
    selectMode(id: string): void {
      mode.value = id
      try {
        sessionStorage.setItem(KEY, id)
      } catch {
        // It stays chosen here all the same.
      }
    },
  }
}
