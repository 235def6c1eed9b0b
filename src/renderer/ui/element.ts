/** An element with a class, attributes and content, built in one go. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  attributes: Record<string, string | undefined>,
  ...content: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const built = document.createElement(tag)
  built.className = className
  for (const [name, value] of Object.entries(attributes))
    if (value !== undefined) built.setAttribute(name, value)
  built.append(...content)
  return built
}

export const symbol = (name: string) =>
  element('span', 'material-symbols-rounded', { 'aria-hidden': 'true' }, name)
