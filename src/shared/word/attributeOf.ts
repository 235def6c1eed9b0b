/** What an element's first tag says; still as markup. */
export const attributeOf = (tag: string, name: string): string | undefined =>
  new RegExp(`\\s${name}="([^"<>]*)"`).exec(tag)?.[1]
