/** Holds the pages of other sites: a document without the page's own security policy. */
export const VIEW_ORIGIN = 'http://view.localhost'

/** The address that a view asks for; undefined for any other request. */
export const viewedAddress = (url: string): string | undefined =>
  url.startsWith(`${VIEW_ORIGIN}/?`)
    ? decodeURIComponent(url.slice(VIEW_ORIGIN.length + 2))
    : undefined

const escaped = (text: string) =>
  text.replace(/[&"<>]/g, (character) => `&#${character.charCodeAt(0)};`)

export const viewDocument = (url: string) => `<!doctype html>
<style>html, body, iframe { width: 100%; height: 100%; margin: 0; border: 0; display: block }</style>
<iframe src="${escaped(url)}" allow="fullscreen"
  sandbox="allow-scripts allow-same-origin allow-forms allow-popups"></iframe>`

interface Header {
  name: string
  value: string
}

const FRAME_OPTIONS = /^x-frame-options$/i
const POLICY = /^content-security-policy$/i
const ANCESTORS = /frame-ancestors[^;,]*;?/gi

/** True for a site that wants no other page around it. */
export const refusesFrames = (headers: Header[] = []) =>
  headers.some(
    ({ name, value }) =>
      FRAME_OPTIONS.test(name) || (POLICY.test(name) && value.search(ANCESTORS) >= 0),
  )

/** The body that goes with them is no longer compressed. */
const STALE = /^(content-encoding|content-length|transfer-encoding)$/i

export const withoutStale = (headers: Header[] = []): Header[] =>
  headers.filter(({ name }) => !STALE.test(name))

export const withoutFrameRefusal = (headers?: Header[]): Header[] =>
  withoutStale(headers)
    .filter(({ name }) => !FRAME_OPTIONS.test(name))
    .map(({ name, value }) => ({
      name,
      value: POLICY.test(name) ? value.replace(ANCESTORS, '') : value,
    }))
