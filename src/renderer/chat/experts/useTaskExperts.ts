import { computed, provide, watch } from 'vue'
import type { Ref } from 'vue'
import type { ComposerInputHandle } from '../../composer'
import { preinstallExpertPluginToUserSandbox } from '../../experts/delivery/preinstallExpertPlugin'
import { prewarmLocalExpert } from '../../experts/delivery/prepareLocalExpert'
import { tagsOf } from '../../experts/catalogue/searchExperts'
import { useExpertStore } from '../../experts/catalogue/useExpertStore'
import { toHomeExpertLite } from '../../handOver/homeExpert'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import { expertAvatarMap, expertTagsMap } from '../../turnView'
import { hasDraftContent } from '../drafts/joinDrafts'
import type { Conversation } from '../useConversation'

/** Who answers in a task: shown with each turn, offered again when it is reopened, made ready early. */
export function useTaskExperts(
  { taskType, task }: Conversation,
  composer: Readonly<Ref<ComposerInputHandle | null>>,
) {
  const store = useExpertStore()
  const loading = store.ensureLoaded().catch(() => {})

  const avatars = computed(() => {
    const known = Object.fromEntries(store.experts.map(({ name, avatar }) => [name, avatar]))
    const { expertName, expertAvatar } = task.value ?? {}
    return expertName && expertAvatar ? { [expertName]: expertAvatar, ...known } : known
  })
  const tags = computed(() =>
    Object.fromEntries(store.experts.map((one) => [one.name, tagsOf(one).filter(Boolean)])),
  )
  provide(expertAvatarMap, avatars)
  provide(expertTagsMap, tags)

  watch(
    [() => composer.value?.expert ?? null, taskType],
    ([expert, place]) => {
      if (place !== 'local') void preinstallExpertPluginToUserSandbox(expert)
      else if (expert) prewarmLocalExpert(expert)
    },
    { flush: 'post' },
  )

  /** The last one who answered; one who is no longer offered is known by name alone. */
  async function findLastExpert(): Promise<HomeExpertLite | undefined> {
    const { rawExpertId: code, expertName: name, expertAvatar: avatar } = task.value ?? {}
    if (!name) return undefined
    await loading
    const known =
      store.experts.find(({ agent_code }) => agent_code && agent_code === code) ??
      store.experts.find((expert) => expert.name === name)
    if (known) return toHomeExpertLite(known)
    const named = toHomeExpertLite({ name, avatar, description: '', agent_code: '' })
    // The code stays with the task: the list may merely be away at the moment.
    return { ...named, rawExpertId: String(code ?? '') }
  }

  return {
    /** Unless the user has chosen meanwhile, or comes back to a draft. */
    async offerLastExpert(): Promise<void> {
      if (!composer.value || hasDraftContent(composer.value.getDraftState())) return
      const expert = await findLastExpert()
      if (expert && composer.value && !composer.value.expert) composer.value.applyExpert(expert)
    },
  }
}
