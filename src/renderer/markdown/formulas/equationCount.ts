import { inject, onScopeDispose, provide } from 'vue'
import type { InjectionKey } from 'vue'
import type { EquationCount } from './typesetFormula'

/** A formula, and the number of its last equation. */
interface Place {
  last: number
}

const PLACES: InjectionKey<Set<Place>> = Symbol('equationPlaces')

/** Each text numbers its equations from one. */
export const provideEquationCount = (): void => provide(PLACES, new Set())

/** For one formula, whose numbers are free again when it goes, as the first half of a longer one does. */
export function useEquationCount(): EquationCount {
  const places = inject(PLACES, () => new Set<Place>(), true)
  const own: Place = { last: 0 }
  places.add(own)
  onScopeDispose(() => places.delete(own))
  return {
    get count() {
      return Math.max(0, ...[...places].map((place) => (place === own ? 0 : place.last)))
    },
    set count(last) {
      own.last = last
    },
  }
}
