import { cutText } from '../../text/cutText'

const RAW_REASON_MAX_LEN = 240
/** What the local runtime reports when it knows no detail. */
const NO_INFO_REASON = '运行时错误'

/** The human sentence of a JSON record inside an error text. */
function reasonInJson(text: string): string {
  const [start, end] = [text.indexOf('{'), text.lastIndexOf('}')]
  if (start < 0 || end < start) return ''
  try {
    const { message_zh: chinese, message } = JSON.parse(text.slice(start, end + 1)) ?? {}
    const found = [chinese, message].find((one) => typeof one === 'string' && one.trim())
    return found?.trim() ?? ''
  } catch {
    return ''
  }
}

/** The detail worth showing of a turn that ended with an error; empty when there is none. */
export function resolveRawReasonText(raw = ''): string {
  const text = raw.trim()
  if (!text || text === NO_INFO_REASON) return ''
  const found = reasonInJson(text)
  if (found) return found
  const line = text.replace(/\s+/g, ' ')
  return line.length > RAW_REASON_MAX_LEN ? `${cutText(line, RAW_REASON_MAX_LEN)}…` : line
}

/** Without the status of the refusal, which says less. */
export const resolveQuotaReason = (raw: string): string =>
  reasonInJson(raw) || raw.replace(/^[45]\d\d /, '')

/** For a place within a sentence. */
export const withoutStop = (text: string): string => text.replace(/[。．.；;，,\s]+$/, '')
