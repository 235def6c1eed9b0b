/** Who a lesson comes from, as the backend tells them apart. */
export function userLabel(): string {
  const { loadUserInfo, resolveUserLabel } = window.AuthUtils ?? {}
  return resolveUserLabel?.(loadUserInfo?.()) || 'student'
}
