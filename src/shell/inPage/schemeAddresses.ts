/**
 * Between `<scheme>://<host>/` and the form that the browser takes everywhere. Each host keeps an
 * origin of its own. Also runs in pages, as text: it may use nothing from outside its body.
 */
export function schemeAddresses(schemes: string[]) {
  const names = schemes.join('|')
  const own = new RegExp(`^(${names})://([^/?#]*)/?`)
  const carried = new RegExp(`^http://(?:([^/]+)\\.)?(${names})\\.localhost/`)
  return {
    carry: (url: string) =>
      url.replace(
        own,
        (_, scheme: string, host: string) => `http://${host && `${host}.`}${scheme}.localhost/`,
      ),
    restore: (url: string) =>
      url.replace(carried, (_, host: string | undefined, scheme) => `${scheme}://${host ?? ''}/`),
  }
}

export type SchemeAddresses = ReturnType<typeof schemeAddresses>
