import { ref } from 'vue'
import { t } from '../i18n'

type Fields = Record<string, unknown>

const NAMES = ['Nickname', 'nickname', 'UserName', 'username']
const SUBSTITUTES = ['school_name', 'userId', 'user_id']

const asFields = (value: unknown) => (typeof value === 'object' && value ? (value as Fields) : {})

/** An empty name counts as present: the account has no name, so none is made up. */
function nameOf(user: Fields): string {
  const name = [...NAMES, ...SUBSTITUTES].map((key) => user[key]).find((value) => value != null)
  return name === undefined ? t('sidebar.defaultUserRole') : String(name)
}

async function readUser(auth: Fields): Promise<Fields> {
  const user = asFields(auth.userInfo)
  if (NAMES.some((key) => user[key])) return user
  return { ...asFields(await window.api.authStoreGet('qf_userInfo')), ...user }
}

/** Who is signed in, as the host knows it. */
export function useSidebarUser() {
  const loggedIn = ref(false)
  const userName = ref('')

  async function refreshUser(): Promise<void> {
    try {
      const auth = asFields(await window.api?.authStoreGet('qf_authData'))
      const name = auth.token ? nameOf(await readUser(auth)) : ''
      loggedIn.value = Boolean(auth.token)
      userName.value = name
    } catch (error) {
      console.warn('[Sidebar] refreshUser failed:', error)
      loggedIn.value = false
      userName.value = ''
    }
  }

  /** Asks the host first, so that a click right after signing in opens the menu. */
  async function onUserEntryClick(anchor: Element): Promise<void> {
    await refreshUser()
    if (loggedIn.value) window.__qfToggleUserMenu?.(anchor)
    else window.__qfSetLoginDialogVisible?.(true)
  }

  return { loggedIn, userName, refreshUser, onUserEntryClick }
}
