import { computed } from 'vue'
import { useUserStore } from '../account/useUserStore'
import type { UserRecord } from '../account/useUserStore'
import { t } from '../i18n'

const NAMES = ['Nickname', 'nickname', 'UserName', 'username', 'school_name', 'userId', 'user_id']

/** An empty name counts as present: the account has no name, so none is made up. */
function nameOf(user: UserRecord | null): string {
  const name = NAMES.map((key) => user?.[key]).find((value) => value != null)
  return name === undefined ? t('sidebar.defaultUserRole') : String(name)
}

/** Who the user entry stands for, and what it opens. */
export function useSidebarUser() {
  const user = useUserStore()
  const loggedIn = computed(() => user.isLoggedIn)
  const userName = computed(() => (user.isLoggedIn ? nameOf(user.userInfo) : ''))

  function onUserEntryClick(anchor: Element): void {
    if (user.isLoggedIn) window.__qfToggleUserMenu?.(anchor)
    else window.__qfSetLoginDialogVisible?.(true)
  }
  return { loggedIn, userName, onUserEntryClick }
}
