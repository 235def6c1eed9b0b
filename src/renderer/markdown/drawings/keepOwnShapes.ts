import { addressesIn } from './addressesIn'

const namesIn = ({ name, value }: Attr) =>
  (name.endsWith('href') ? [value] : addressesIn(value)).filter((address) =>
    address.startsWith('#'),
  )

/**
 * The parts of a text are counted and drawn one by one, so the drawings of one must not build on those
 * of another.
 */
export function keepOwnShapes(tree: HTMLElement): void {
  const ids = new Set(Array.from(tree.querySelectorAll('svg [id]'), ({ id }) => `#${id}`))
  for (const shape of tree.querySelectorAll('svg, svg :not(a)'))
    for (const attribute of Array.from(shape.attributes))
      if (!namesIn(attribute).every((id) => ids.has(id))) shape.removeAttributeNode(attribute)
}
