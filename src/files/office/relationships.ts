import path from 'node:path'

const ATTRIBUTES = /\sId="([^"]*)"[^>]*?\sTarget="([^"]*)"/

/** Ids and targets that a part names, in its order. */
export const relationshipsOf = (xml: string): Map<string, string> =>
  new Map(
    xml
      .split('<Relationship')
      .slice(1)
      .flatMap((rest): [string, string][] => {
        const [, id, target] = ATTRIBUTES.exec(rest.split('>')[0]! + '>') ?? []
        return id && target ? [[id, target]] : []
      }),
  )

/** A target as the name of a part. */
export function resolveTarget(folder: string, target: string): string {
  const slashed = target.replaceAll('\\', '/')
  return slashed.startsWith('/') ? slashed.slice(1) : path.posix.join(folder, slashed)
}
