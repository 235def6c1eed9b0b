/*
 * Converts an expert to the form that the composer carries, leaves it in the shared store and goes
 * to the home page unless that is open already.
 */
import { useRouter } from 'vue-router'
import { expertInfoToHomeExpertLite } from '../../handOver/homeExpert'
import type { ExpertSource } from '../../handOver/homeExpert'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { t } from '../../i18n'
import { showToast } from '../../ui'

/** Puts an expert into the home page's composer, and leads there. False when nobody could be asked. */
export function useSummon() {
  const router = useRouter()
  const composer = useHomeComposerStore()

  return function summon(source: ExpertSource | undefined, question?: string): boolean {
    const expert = source && expertInfoToHomeExpertLite(source)
    if (!expert) {
      showToast(t('experts.page.dataIncomplete'), 'warning')
      return false
    }
    // Stored before the navigation: a home page that is mounted by it finds the expert there, and
    // one already open is told by its watcher.
    composer.setPendingExpert({ expert, question })
    if (router.currentRoute.value.name !== 'home')
      router
        .push({ name: 'home' })
        .catch((error: unknown) => console.warn('[experts] 跳转首页失败。', error))
    // Doesn't wait for the navigation, whose failure is only logged.
    return true
  }
}
