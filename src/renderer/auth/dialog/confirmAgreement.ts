/*
 * Asks in a message box whether the user accepts the agreement, with links that open the two legal
 * texts, and turns the outcome into a boolean. Element Plus rejects the box's promise on cancel or
 * close, which becomes false here, so callers need no catch of their own for a refusal.
 */
import { ElMessageBox } from 'element-plus'
import { h } from 'vue'
import { LEGAL_DOCS, openLegalDocument } from '../legal/legalDocuments'
import type { LegalKind } from '../legal/legalDocuments'

type Translate = (key: string, values?: Record<string, string>) => string

const legalLink = (t: Translate, kind: LegalKind) =>
  h(
    'a',
    {
      href: '#',
      onClick(event: Event) {
        // Without this the '#' link would change the address's hash, which is where the router
        // keeps the current page.
        event.preventDefault()
        event.stopPropagation()
        openLegalDocument(LEGAL_DOCS[kind])
      },
    },
    t('login.legalNameWrap', { name: t(`common.legal.${kind}`) }),
  )

/** For whoever presses the button without having ticked the box. */
export async function confirmAgreement(t: Translate): Promise<boolean> {
  const message = h('p', [
    t('login.privacyPrefix'),
    legalLink(t, 'userAgreement'),
    t('login.privacyJoiner'),
    legalLink(t, 'privacyPolicy'),
    t('login.agreement.bodySuffix'),
  ])
  try {
    await ElMessageBox({
      title: t('login.agreement.title'),
      message,
      modalClass: 'login-agreement',
      showCancelButton: true,
      confirmButtonText: t('login.agreement.confirm'),
      cancelButtonText: t('common.action.cancel'),
    })
    return true
  } catch {
    return false
  }
}
