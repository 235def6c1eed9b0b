import { getCurrentInstance } from 'vue'

/** Attributes that let the caller's scoped styles reach the root of a component that is teleported. */
export function useParentScope(): Record<string, string> {
  const scope = getCurrentInstance()?.vnode.scopeId
  return scope ? { [scope]: '' } : {}
}
