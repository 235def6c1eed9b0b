/*
 * Supplies the two legal texts, bundled as raw Markdown in Chinese and English, and hands them to
 * whichever opener stands on window. LEGAL_DOCS puts title and text together on each access;
 * openLegalDocument passes the result on and does nothing while no opener is set.
 */
import { i18n, t } from '../../i18n'
import privacyPolicyEnMd from './privacyPolicy.en.md?raw'
import privacyPolicyMd from './privacyPolicy.zh.md?raw'
import userAgreementEnMd from './userAgreement.en.md?raw'
import userAgreementMd from './userAgreement.zh.md?raw'

export type LegalKind = 'userAgreement' | 'privacyPolicy'

export interface LegalDocument {
  title: string
  markdown: string
}

declare global {
  interface Window {
    __qfOpenLegalDocument?: (document: LegalDocument) => void
  }
}

const LEGAL_MARKDOWN = {
  userAgreement: { zh: userAgreementMd, en: userAgreementEnMd },
  privacyPolicy: { zh: privacyPolicyMd, en: privacyPolicyEnMd },
}

/**
 * Only the start counts, so 'en' and 'en-US' are both English; any other locale gets the Chinese
 * text.
 */
const isEnglish = () => i18n.global.locale.value.toLowerCase().startsWith('en')

const resolveLegalDoc = (kind: LegalKind): LegalDocument => ({
  title: t(`common.legal.${kind}Title`),
  markdown: LEGAL_MARKDOWN[kind][isEnglish() ? 'en' : 'zh'],
})

/** Read at the moment of the press, so a link opens the document in the language on screen. */
export const LEGAL_DOCS = {
  get userAgreement() {
    return resolveLegalDoc('userAgreement')
  },
  get privacyPolicy() {
    return resolveLegalDoc('privacyPolicy')
  },
}

export const openLegalDocument = (document: LegalDocument) =>
  window.__qfOpenLegalDocument?.(document)
