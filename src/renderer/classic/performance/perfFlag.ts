import { pageStore } from '../storage/pageStore'

const PERF_FLAG_KEY = 'sdxPerfDebug'

export interface PerfFlag {
  isOn: boolean
  isVerbose: boolean
}

export function perfFlag(): PerfFlag {
  const value = pageStore.read(PERF_FLAG_KEY)
  return { isOn: Boolean(value), isVerbose: value === 'verbose' }
}

const tell = (what: string) => console.log(`[PerfDebug] ${what}. Reload window to take effect.`)

/** For the console. */
export const perfSwitches = {
  enable(): void {
    pageStore.write(PERF_FLAG_KEY, '1')
    tell('flag set')
  },
  enableVerbose(): void {
    pageStore.write(PERF_FLAG_KEY, 'verbose')
    tell('verbose flag set')
  },
  disable(): void {
    pageStore.remove(PERF_FLAG_KEY)
    tell('flag cleared')
  },
  status(): void {
    const { isOn, isVerbose } = perfFlag()
    console.log(`[PerfDebug] enabled=${isOn} verbose=${isVerbose}`)
  },
}
