import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'
import type { EquationCount } from './typesetFormula'

const EQUATION_COUNT: InjectionKey<EquationCount> = Symbol('equationCount')

/** Each text numbers its equations from one. */
export const provideEquationCount = (): void => provide(EQUATION_COUNT, { count: 0 })

export const useEquationCount = (): EquationCount =>
  inject(EQUATION_COUNT, () => ({ count: 0 }), true)
