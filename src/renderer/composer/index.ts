/*
 * Gathers the composer's components for import from one place; ComposerInput is imported by name
 * first because the handle type below is derived from it.
 */
import ComposerInput from './input/ComposerInput.vue'

export { ComposerInput }
export { default as PromptArea } from './bar/PromptArea.vue'
export { default as SendButton } from './bar/SendButton.vue'
export { default as TaskTypeSelector } from './taskType/TaskTypeSelector.vue'
export { default as ModelChoiceMenu } from './modelMenu/ModelChoiceMenu.vue'
export { default as UsageRing } from './modelMenu/UsageRing.vue'
export type ComposerInputHandle = InstanceType<typeof ComposerInput>
