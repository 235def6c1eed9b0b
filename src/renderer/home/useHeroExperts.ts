import { ref, shallowRef, watch } from 'vue'
import type { ExpertInfo } from '../experts/catalogue/expert'
import { useExpertStore } from '../experts/catalogue/useExpertStore'

const HERO_AVATAR_LIMIT = 8

/** The experts who greet on the home page; whoever can't be read stays away. */
export function useHeroExperts() {
  const store = useExpertStore()
  const experts = shallowRef<ExpertInfo[]>([])
  /** Their place isn't kept for them any longer. */
  const isNobodyThere = ref(false)

  async function load(): Promise<void> {
    const details = await Promise.allSettled(
      store.featuredExperts.map(({ agent_code }) => store.getDetail(agent_code)),
    )
    experts.value = details
      .flatMap((detail) => (detail.status === 'fulfilled' ? detail.value : []))
      .slice(0, HERO_AVATAR_LIMIT)
    isNobodyThere.value = experts.value.length === 0
  }

  watch(() => store.experts, load, { immediate: store.loaded })
  store.ensureLoaded().catch(() => (isNobodyThere.value = !store.loaded))
  return { experts, isNobodyThere }
}
