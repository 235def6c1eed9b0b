/*
 * Sends one request to the market through the host, with the user's token, and returns the body.
 * The conditions are checked in order: a token, an address, a status from 200 to 299, and last the
 * code inside the body. The first that isn't met throws an error with a translated or backend
 * text.
 */
import { backendUrl, withQuery } from '../../../shared/backendUrl'
import { useUserStore } from '../../account/useUserStore'
import { t } from '../../i18n'
import { describeNetworkFailure } from '../describeNetworkFailure'

export type MarketParameters = Record<string, string | number | undefined>

export const buildMarketUrl = (base: string, path: string, parameters: MarketParameters): string =>
  withQuery(backendUrl(base, path), parameters)

function describeFailure(status: number, error?: string): string {
  const text = error ? 'skills.market.httpErrorReason' : 'skills.market.httpError'
  return describeNetworkFailure(error) ?? t(text, { status, reason: error })
}

/** What the backend's market answers; fails with a text for the user. */
export async function requestMarketJson(
  path: string,
  parameters: MarketParameters = {},
): Promise<Record<string, unknown>> {
  const { token } = useUserStore()
  if (!token) throw new Error(t('skills.market.signedOut'))
  const { apiUrl } = await window.api.getAppConfig()
  if (!apiUrl) throw new Error(t('skills.market.noAddress'))
  const { status, data, error } = await window.api.httpRequest({
    url: buildMarketUrl(apiUrl, path, parameters),
    headers: { Authorization: token },
  })
  if (status < 200 || status >= 300) throw new Error(describeFailure(status, error))
  // Text or null in place of an object counts as an empty body, not as a failure.
  const body = data && typeof data === 'object' ? data : {}
  // A body without a numeric code passes, as lists may come without one.
  if (typeof body.code === 'number' && body.code !== 0)
    throw new Error(body.msg || t('skills.market.businessError', { code: body.code }))
  return body
}
