import { onMounted, onUnmounted } from 'vue'
import { useRouter } from 'vue-router'
import { useLegacyBridge } from '../../classic/bridge/legacyBridge'

/** Leaves for the home page as soon as somebody is signed in, wherever that happened. */
export function useSignedOutPage() {
  const router = useRouter()
  const { auth, events } = useLegacyBridge()
  const goHome = () => void router.replace({ name: 'home' })
  const event = events.keys.AUTH_LOGIN ?? 'auth:login'
  onMounted(() => {
    if (auth.isLoggedIn()) goHome()
    else events.on(event, goHome)
  })
  onUnmounted(() => events.off(event, goHome))
}
