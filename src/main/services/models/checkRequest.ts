/*
 * Narrows unknown request values to the route, revision, key and protocol that the other model
 * code works with. The checks return the value to go on with, so callers should use the result and
 * not the raw field; checkKey, for one, trims it.
 */
import { CUSTOM_MODEL_PROTOCOLS, isProviderRoute } from '../../../shared/customModels'
import type { SettingsRevision } from '../../../shared/hostServices'

const LONGEST_KEY = 8192

/** What the page sends is checked here; each check fails with a text for the user. */
export function checkRoute(route: unknown): string {
  if (typeof route !== 'string' || !isProviderRoute(route))
    throw new Error('标识应为小写字母、数字及连字符')
  return route
}

export function checkRevision(revision: unknown): SettingsRevision {
  if (typeof revision === 'string' && revision) return revision
  // The number 0 is a valid revision, while an empty string is not.
  if (typeof revision === 'number' && Number.isFinite(revision)) return revision
  throw new Error('配置版本无效，请刷新后重试')
}

/** Empty when there is none. */
export function checkKey(key: unknown): string {
  if (key === undefined || key === null || key === '') return ''
  // The length is measured before trimming, and line breaks are refused even at the ends.
  if (typeof key !== 'string' || key.length > LONGEST_KEY || /[\r\n\0]/.test(key))
    throw new Error('API Key 格式无效')
  // A key of blanks becomes empty here and so counts as none.
  return key.trim()
}

export const isProtocol = (api: unknown): api is string =>
  CUSTOM_MODEL_PROTOCOLS.some((known) => known === api)

export function checkProtocol(api: unknown): string {
  if (isProtocol(api)) return api
  throw new Error('不支持的 API 协议')
}
