import { isRecord } from '../../../../shared/isRecord'

/** Names that a model tends to write in its own way. */
const CAMEL_TO_SNAKE = new Map([
  ['awaitUserContinue', 'await_user_continue'],
  ['holdMs', 'hold_ms'],
  ['settleMs', 'settle_ms'],
  ['estimatedMs', 'estimated_ms'],
  ['requireAck', 'require_ack'],
  ['initialPatch', 'initial_patch'],
  ['errorMsg', 'error_msg'],
  ['schoolId', 'school_id'],
  ['coverUrl', 'cover_url'],
  ['sourceLessonId', 'source_lesson_id'],
])

export const isForbiddenCamel = (key: string) => CAMEL_TO_SNAKE.has(key)

export function countCamelHits(value: unknown): number {
  if (typeof value !== 'object' || !value) return 0
  const own = Array.isArray(value) ? 0 : Object.keys(value).filter(isForbiddenCamel).length
  return Object.values(value).reduce((sum, part) => sum + countCamelHits(part), own)
}

/** A name that is already there in its right form wins over the other. */
export function normalizeCamelToSnake(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(normalizeCamelToSnake)
  if (!isRecord(value)) return value
  return Object.fromEntries(
    Object.entries(value)
      .map(([key, part]) => [key, CAMEL_TO_SNAKE.get(key) ?? key, part] as const)
      .filter(([key, name]) => key === name || !Object.hasOwn(value, name))
      .map(([, name, part]) => [name, normalizeCamelToSnake(part)]),
  )
}
