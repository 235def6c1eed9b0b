/*
 * Drives the dialog for legal texts. While the component is mounted, its open function stands on
 * window; it shows the dialog, waits for the container and fills it with the rendered Markdown. A
 * missing container or a failed rendering ends up in error as a translated text.
 */
import { nextTick, onMounted, onUnmounted, ref } from 'vue'
import type { Ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { LegalDocument } from './legalDocuments'

export function useLegalDocument(content: Readonly<Ref<HTMLElement | null>>) {
  const { t } = useI18n()
  const visible = ref(false)
  const title = ref('')
  const error = ref('')

  async function open(document: LegalDocument): Promise<void> {
    title.value = document.title
    error.value = ''
    visible.value = true
    // The container may not be in the page until Vue has drawn the visible dialog, so content is
    // read after this.
    await nextTick()
    if (!content.value) {
      error.value = t('common.legal.containerUnavailable')
      return
    }
    try {
      // Loaded here, since few starts of the program need it.
      const { renderLegalMarkdown } = await import('./renderLegalMarkdown')
      // The user may have closed the dialog while the renderer loaded, and filling it then would
      // undo what close emptied.
      if (visible.value) renderLegalMarkdown(content.value, document.markdown)
    } catch (failure) {
      console.error('[LegalDocumentDialog] render failed:', failure)
      error.value = t('common.legal.renderFailed')
    }
  }

  /** Emptied, so that the next document starts at its top. */
  function close(): void {
    visible.value = false
    error.value = ''
    content.value?.replaceChildren()
  }

  onMounted(() => (window.__qfOpenLegalDocument = open))
  onUnmounted(() => {
    if (window.__qfOpenLegalDocument === open) delete window.__qfOpenLegalDocument
  })
  return { visible, title, error, close }
}
