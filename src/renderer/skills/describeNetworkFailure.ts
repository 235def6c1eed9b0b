import { resolveNetworkErrorKind } from '../../shared/errors'
import { t } from '../i18n'

/** In the page's language; undefined when something else went wrong. */
export function describeNetworkFailure(error?: string): string | undefined {
  const kind = resolveNetworkErrorKind(error)
  return kind ? t(`chat.errors.network.${kind}`) : undefined
}
