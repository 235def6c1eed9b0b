import { nextTick, onMounted, onUnmounted, ref } from 'vue'
import type { Ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { LegalDocument } from './legalDocuments'
import { renderLegalMarkdown } from './renderLegalMarkdown'

type Part<T> = Readonly<Ref<T | null>>

export function useLegalDocument(dialog: Part<HTMLDialogElement>, content: Part<HTMLElement>) {
  const { t } = useI18n()
  const title = ref('')
  const error = ref('')

  async function open(document: LegalDocument): Promise<void> {
    title.value = document.title
    error.value = ''
    dialog.value?.showModal()
    await nextTick()
    if (!content.value) {
      error.value = t('common.legal.containerUnavailable')
      return
    }
    try {
      renderLegalMarkdown(content.value, document.markdown)
    } catch (failure) {
      console.error('[LegalDocumentDialog] render failed:', failure)
      error.value = t('common.legal.renderFailed')
    }
  }

  function close(): void {
    dialog.value?.close()
    title.value = ''
    error.value = ''
    content.value?.replaceChildren()
  }

  onMounted(() => (window.__qfOpenLegalDocument = open))
  onUnmounted(() => {
    if (window.__qfOpenLegalDocument === open) delete window.__qfOpenLegalDocument
  })
  return { title, error, close }
}
