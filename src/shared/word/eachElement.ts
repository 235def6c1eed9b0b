/**
 * Writes each element of a name anew, none of which may hold another of its kind. What no closing mark
 * follows is left out, so that broken markup is read once, not over and over.
 */
export function eachElement(
  markup: string,
  name: string,
  write: (element: string, place: number) => string,
): string {
  const closing = `</${name}>`
  const end = markup.lastIndexOf(closing) + closing.length
  if (end < closing.length) return markup
  const elements = new RegExp(`<${name}(?:\\s[^<>]*)?(?<!/)>[^]*?${closing}`, 'g')
  return markup.slice(0, end).replace(elements, write) + markup.slice(end)
}
