/** Folders of a former layout, which are no skills, and the one name under which records keep nothing. */
const RESERVED_SLUG_NAMES: readonly string[] = ['installed', 'created', 'experts', '__proto__']

/** The form alone; such a name can't lead out of the folder that it stands in. */
export const hasSlugForm = (name: unknown): name is string =>
  typeof name === 'string' && /^[A-Za-z0-9_-]+$/.test(name)

export const isReservedSlugName = (name: string): boolean => RESERVED_SLUG_NAMES.includes(name)

/** A slug names the skill's folder, and its row in the market. */
export const isValidSkillSlugName = (name: unknown): name is string =>
  hasSlugForm(name) && !isReservedSlugName(name)
