import { onMounted, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { pageStore } from '../classic/storage/pageStore'
import { SHOWN_TASK_KEY } from '../tasks/shownTask'

const createSessionId = () =>
  `vue-chat-${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`

/** The task whose conversation the page shows; its id also names its agent session. */
export function useShownSession() {
  const route = useRoute()
  const router = useRouter()

  /** Empty while the address names none, also when it is that of another page already. */
  const named = () => {
    const { sessionId } = route.query
    return route.name === 'chat' && typeof sessionId === 'string' ? sessionId.trim() : ''
  }
  const stored = () => pageStore.read(SHOWN_TASK_KEY) ?? ''
  const sessionId = shallowRef(named() || (stored().trim() && stored()) || createSessionId())

  watch(named, (id) => void (id && (sessionId.value = id)))
  watch(sessionId, (id) => pageStore.write(SHOWN_TASK_KEY, id), { immediate: true })
  // The rest of the page goes by the address.
  onMounted(() => {
    if (!named()) void router.replace({ name: 'chat', query: { sessionId: sessionId.value } })
  })
  return sessionId
}
