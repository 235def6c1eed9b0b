export const refuse = (status: number, text: string) => new Response(text, { status })

/** A path of an address, without leading slashes; undefined when it is badly encoded. */
export function decodePath(pathname: string): string | undefined {
  try {
    return decodeURIComponent(pathname).replace(/^\/+/, '')
  } catch {
    return undefined
  }
}
