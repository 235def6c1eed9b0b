import path from 'node:path'

export const SLUG_PATTERN = /^[a-z0-9][a-z0-9-]*$/

/** Every path is made of a slug that passed this. */
export const isSafeExpertSlug = (slug: string): boolean => SLUG_PATTERN.test(slug)

export const installFolder = (home: string, slug: string) =>
  path.join(home, 'plugins', 'expert', slug)
export const preparedFile = (home: string, slug: string) =>
  path.join(home, 'expert-prepared', `${slug}.json`)
