import { decoded } from '../decoded'

/** How agents address the files of their workspace. */
const FILE_SCHEME_RE = /^(?:file:\/\/|sandbox:(?:\/\/)?|agent:\/\/+)/i
/** A single letter names a drive. */
const ELSEWHERE_RE = /^(?:[a-z][a-z\d+.-]+:|\/\/|#|$)/i
/** "#" and "?" begin a place in the file, unless an extension is yet to come, as in "C#.md". */
const WITHOUT_PLACE_RE = /^.*?\.[a-z]\w*(?=[?#]|$)|^[^?#]*/is

export const withoutPlace = (address: string): string => WITHOUT_PLACE_RE.exec(address)![0]

/** The address of a workspace file as a link without a scheme; any other as it is. */
export const withoutFileScheme = (address: string): string => address.replace(FILE_SCHEME_RE, '')

const toPath = (address: string) => decoded(address).replace(/^\/(?=[a-z]:[\\/])/i, '')

/**
 * The path that an address with a scheme means; a path is returned as it is. Only addresses have
 * escapes, so that "%20" in a path is a part of a file's name.
 */
export function pathOfAddress(text: string): string {
  const address = withoutFileScheme(text)
  return address === text ? text : toPath(address)
}

/** The path that a link in a text spells; undefined when it leads to no file. */
export function pathOfLink(link: string): string | undefined {
  const address = withoutFileScheme(link.trim())
  return ELSEWHERE_RE.test(address) ? undefined : toPath(withoutPlace(address))
}
