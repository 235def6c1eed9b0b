/*
 * Brings the fields of a backend reply into one shape and drops those without a usable id or name.
 */
import { positiveNumber } from './localExperts'

interface ExpertField {
  field_id: number
  name: string
  icon: string
  field_type?: string
}

/** The backend has named these members in several ways. */
export function normalizeFieldList(list: unknown): ExpertField[] {
  if (!Array.isArray(list)) return []
  return list
    .map((item: Record<string, unknown> | null): ExpertField => {
      // A null item becomes an object without members and is filtered out below. The first name
      // that is present decides, even if its value is 0 or empty: `name` '' with `title` 'C' is
      // dropped.
      const { field_id, id, name, field_name, label, title, icon, field_type } = item ?? {}
      return {
        field_id: positiveNumber(field_id ?? id),
        name: String(name ?? field_name ?? label ?? title ?? '').trim(),
        icon: String(icon ?? ''),
        ...(typeof field_type === 'string' && { field_type }),
      }
    })
    .filter((field) => field.field_id && field.name)
}
