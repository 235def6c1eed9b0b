import { shallowRef } from 'vue'
import type { RoleItem } from '../../../shared/auth'

/** Asks which identity signs in; the answer comes from the panel that `roles` opens. */
export function useRoleChoice() {
  const roles = shallowRef<RoleItem[]>([])
  let answer: ((role?: RoleItem) => void) | undefined

  function choose(role?: RoleItem): void {
    roles.value = []
    answer?.(role)
    answer = undefined
  }
  function chooseRole(offered: RoleItem[]): Promise<RoleItem | undefined> {
    choose()
    roles.value = offered
    return new Promise((resolve) => (answer = resolve))
  }
  return { roles, choose, chooseRole }
}
