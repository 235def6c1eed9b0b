import ComposerInput from './input/ComposerInput.vue'

export { ComposerInput }
export type ComposerInputHandle = InstanceType<typeof ComposerInput>
export type * from './handOver'
export type * from './types'
export type { HomeExpertLite } from './homeExpert'
