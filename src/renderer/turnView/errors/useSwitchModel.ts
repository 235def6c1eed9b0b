/*
 * Holds the id of a model to switch to, starting from the preferred one for long contexts and
 * choosing again when the offered models don't include it.
 */
import { computed, ref, watch } from 'vue'
import { getPreferredLongCtxModel } from '../../../shared/errors/turn'
import { turnErrorDeps } from '../../conversation/turnErrors'
import { useToolbarStore } from '../../models/useToolbarStore'

const FALLBACK_MODEL = 'deepseek-v4-pro'

/** Which model to go on with after one that doesn't take so long a conversation. */
export function useSwitchModel() {
  const { modelGroups } = useToolbarStore()
  const flatModels = computed(() => modelGroups.value.flatMap(({ items }) => items))
  const suggested = () => getPreferredLongCtxModel(turnErrorDeps)?.modelId
  const switchModelId = ref(suggested() ?? FALLBACK_MODEL)

  watch(
    flatModels,
    (models) => {
      const isOffered = models.some(({ id }) => id === switchModelId.value)
      // An empty list says nothing about what is offered, so the id stays until models arrive. An
      // id that is offered is kept, even one set by the caller.
      if (models.length > 0 && !isOffered) switchModelId.value = suggested() ?? switchModelId.value
    },
    { immediate: true },
  )
  return { flatModels, switchModelId }
}
