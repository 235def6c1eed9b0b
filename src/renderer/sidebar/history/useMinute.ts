import { createSharedComposable, useNow } from '@vueuse/core'

/** The time, told once a minute: one clock for all rows. */
export const useMinute = createSharedComposable(() => useNow({ interval: 60_000 }))
