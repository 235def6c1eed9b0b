/** What came is no package of a skill, or an unsafe one: trying again is no use. */
export class BadPackageError extends Error {}
