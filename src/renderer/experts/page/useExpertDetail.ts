import { refDebounced } from '@vueuse/core'
import { ref, shallowRef, watch } from 'vue'
import { i18n, t } from '../../i18n'
import { reportBusiness } from '../../reporting/bizTracker'
import { showToast } from '../../ui'
import type { ExpertInfo } from '../catalogue/expert'
import { useExpertStore } from '../catalogue/useExpertStore'

const PATIENCE_MS = 200

/** Who is shown in the detail dialog of a page, in the page's language. */
export function useExpertDetail(scene: 'experts' | 'home') {
  const store = useExpertStore()
  const isShown = ref(false)
  const expert = shallowRef<ExpertInfo>()
  /** Only what was clicked last opens, however long another one takes. */
  const wanted = ref<string>()

  function show(detail: ExpertInfo, agentCode: string): void {
    reportBusiness({
      name: 'expert_detail_open',
      expert_id: String(detail.id || ''),
      expert_name: detail.name,
      agent_code: agentCode,
      scene,
    })
    wanted.value = undefined
    expert.value = detail
    isShown.value = true
  }

  async function open(agentCode: string): Promise<void> {
    if (!agentCode) return showToast(t('experts.page.expertOffline'), 'warning')
    wanted.value = agentCode
    try {
      const detail = await store.getDetail(agentCode, true)
      if (wanted.value === agentCode) show(detail, agentCode)
    } catch (error) {
      if (wanted.value !== agentCode) return
      wanted.value = undefined
      console.error('[experts]', error)
      showToast(t('experts.page.detailFailed'), 'error')
    }
  }

  watch(i18n.global.locale, async () => {
    const shown = expert.value
    if (!isShown.value || !shown?.agent_code) return
    const detail = await store.getDetail(shown.agent_code, true).catch(() => shown)
    if (expert.value === shown) expert.value = detail
  })

  /** For what waits while the page goes. */
  const forget = () => void (wanted.value = undefined)
  /** Who takes long enough to come that the user should know it. */
  const awaited = refDebounced(wanted, PATIENCE_MS)
  return { isShown, expert, awaited, open, show, forget }
}
