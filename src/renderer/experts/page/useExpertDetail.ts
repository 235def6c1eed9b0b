import { ref, shallowRef, watch } from 'vue'
import { i18n, t } from '../../i18n'
import { reportBusiness } from '../../reporting/bizTracker'
import { showToast } from '../../ui'
import type { ExpertInfo } from '../catalogue/expert'
import { useExpertStore } from '../catalogue/useExpertStore'

/** Who is shown in the detail dialog of a page, in the page's language. */
export function useExpertDetail(scene: 'experts' | 'home') {
  const store = useExpertStore()
  const isShown = ref(false)
  const expert = shallowRef<ExpertInfo>()
  /** Only what was clicked last opens, however long another one takes. */
  let wanted = ''

  function show(detail: ExpertInfo, agentCode: string): void {
    reportBusiness({
      name: 'expert_detail_open',
      expert_id: String(detail.id || ''),
      expert_name: detail.name,
      agent_code: agentCode,
      scene,
    })
    wanted = ''
    expert.value = detail
    isShown.value = true
  }

  async function open(agentCode: string): Promise<void> {
    if (!agentCode) return showToast(t('experts.page.expertOffline'), 'warning')
    wanted = agentCode
    try {
      const detail = await store.getDetail(agentCode, true)
      if (wanted === agentCode) show(detail, agentCode)
    } catch (error) {
      if (wanted !== agentCode) return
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
  const forget = () => void (wanted = '')
  return { isShown, expert, open, show, forget }
}
