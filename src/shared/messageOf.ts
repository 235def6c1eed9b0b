import { isRecord } from './isRecord'

/** What a failure says, whatever was thrown. */
export function messageOf(error: unknown): string {
  if (error instanceof Error) return error.message
  return isRecord(error) && typeof error.message === 'string' ? error.message : String(error)
}
