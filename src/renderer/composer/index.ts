import ComposerInput from './input/ComposerInput.vue'

export { ComposerInput }
export type ComposerInputHandle = InstanceType<typeof ComposerInput>
