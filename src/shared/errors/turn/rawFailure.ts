/** Agents write some failures as their answer. Such a text is short; longer ones only speak of errors. */
const MAX_LENGTH = 600

/** What logs and error classes put in front. */
const WRAPPERS_RE = /^(?:\[[^\]\n]{0,40}\]\s*|[A-Za-z]*(?:Error|Exception):\s*)+/

/** An endpoint's refusal: its status, then a record or a sentence. */
const STATUS_RE = /^[45]\d{2,5}[\s:]/

/** A system's code for a failure, with its meaning or the address that it concerns. */
const SYSTEM_CODE_RE = /^(?:[a-z]+ )?(?:E[A-Z]{3,}|net::ERR_\w+)(?=$|:\s|\s\S+$)/

/** How programs name a failure; prose would go on with another word. */
const PHRASE_RE =
  /^(?:ACP connect failed|initialize timed out after \d+ms|fetch failed|failed to fetch|load failed|network ?error(?: when attempting to fetch resource)?|socket hang up|connection (?:is )?(?:closed|error|failed|not found)|session not bound|internal (?:error|failure)|unknown sandbox|read-only file system|model "[^"]+" does not support image input)(?=\s*(?:$|[:.,;(\n]))/i

/** Texts of this program, some with Chinese words. */
const OWN_RE = /^(?:SANDBOX_BUSY|tool\/result at seq |LOCAL_TURN_STALLED|RPC \S+ |zuv |沙箱服务)/

/** A sentence that says what its first word is, as "429 错误就是" does. */
const DEFINES_RE = /^[\w\s-]{1,40}(?:错误码?|状态码|报错)?就?是|^\w+ is (?:an?|the)\b/i

/** A sentence that explains what it begins with. */
const EXPLAINS_RE =
  /^.{0,80}?(?:表示|是指|指的|意味|意思|代表|说明|通常|一般|\b(?:means?|indicates?|stands for|refers to|happens|occurs|usually|often|typically)\b)/is

const CHINESE_RE = /[\u4e00-\u9fff]/

/** Whether an answer is nothing but the raw text of a failure. */
export function isRawFailure(answer: string): boolean {
  const text = answer.trim().replace(WRAPPERS_RE, '')
  if (text.length > MAX_LENGTH) return false
  if (/^\d+\s*\{.*\}$/s.test(text)) return true
  if (DEFINES_RE.test(text) || EXPLAINS_RE.test(text)) return false
  if (STATUS_RE.test(text) || OWN_RE.test(text)) return true
  return (SYSTEM_CODE_RE.test(text) || PHRASE_RE.test(text)) && !CHINESE_RE.test(text)
}
