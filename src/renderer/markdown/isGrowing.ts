import { computed, inject, provide } from 'vue'
import type { InjectionKey, Ref } from 'vue'

const IS_GROWING: InjectionKey<Ref<boolean>> = Symbol('isGrowing')

/** Tells everything inside a block whether more of it is still to come. */
export const provideIsGrowing = (read: () => boolean): void => provide(IS_GROWING, computed(read))

export const useIsGrowing = (): Ref<boolean> =>
  inject(IS_GROWING, () => computed(() => false), true)
