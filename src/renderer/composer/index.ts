export { default as ComposerInput } from './input/ComposerInput.vue'
export type * from './handOver'
export type * from './types'
export type { HomeExpertLite } from './homeExpert'
