import { extractErrorText, stripIpcErrorPrefix } from '../../../shared/errors/errorText'

/** A failed request in the host's own words. */
export function failureReason(error: unknown): string {
  const text = extractErrorText(error)
  return stripIpcErrorPrefix(text) || text
}
