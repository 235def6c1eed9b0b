/*
 * Sends the read-only queries about experts through getPublic, adding lang=en under an English
 * locale and no language parameter otherwise.
 */
import { i18n } from '../../i18n'
import { getPublic } from '../../pocket/backend/inspirationRequest'

const AGENTS = '/zobrin/scrivell/v1/agent'

/** The language in which the backend describes experts. */
export const getRequestLang = (): 'en' | 'zh' =>
  i18n.global.locale.value.toLowerCase().startsWith('en') ? 'en' : 'zh'

const buildLangParams = () => (getRequestLang() === 'en' ? { lang: 'en' } : {})

/**
 * The language is spread last, so under an English locale it replaces a lang passed in by the
 * caller.
 */
const read = (operation: string, params: object = {}) =>
  getPublic({ url: `${AGENTS}/${operation}`, params: { ...params, ...buildLangParams() } })

export const getExpertConfig = () => read('expert_config')
export const getExpertList = (params: object) => read('list', params)
export const getExpertView = (params: { agent_code: string }) => read('view', params)
