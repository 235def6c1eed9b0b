/** Operations whose time comes with the experts; a caller is told so rather than given nothing. */
export function notAvailableYet<Name extends string>(owner: string, ...names: Name[]) {
  const fail = (name: Name) => async (): Promise<never> => {
    throw new Error(`${owner}.${name}: not available yet in this version`)
  }
  return Object.fromEntries(names.map((name) => [name, fail(name)])) as Record<
    Name,
    (...args: unknown[]) => Promise<never>
  >
}
