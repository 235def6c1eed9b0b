type Body = Record<string, any>

/** A request as a service reads it: the tools, the instructions, and all that was said. */
const read = ({ tools, system, instructions, messages, input }: Body): string =>
  JSON.stringify([tools, system ?? instructions, messages ?? input], (name, value) =>
    name === 'cache_control' ? undefined : value,
  )

/** Counted in another way than the agent does. */
export function tokensOf(body: Body): number {
  const text = read(body)
  const signs = text.match(/[^\0-\x7f]/g)?.length ?? 0
  return Math.ceil((text.length - signs) / 4 + signs)
}

function commonLength(one: string, other: string): number {
  let length = 0
  while (length < one.length && one[length] === other[length]) length++
  return length
}

/** How much of each request its service had read before, from 0 to 1. */
export function knownShares(bodies: Body[]): number[] {
  const texts = bodies.map(read)
  return texts.slice(1).map((text, index) => {
    const before = texts.slice(0, index + 1)
    return Math.max(...before.map((one) => commonLength(text, one))) / text.length
  })
}

/** How much of each request stands unchanged at the beginning of the next one: all, unless it was shortened. */
export function keptShares(bodies: Body[]): number[] {
  const texts = bodies.map(read)
  return texts.slice(1).map((text, index) => {
    const before = texts[index]!
    // Each ends with the brackets around it.
    return commonLength(text, before) / (before.length - ']]'.length)
  })
}
