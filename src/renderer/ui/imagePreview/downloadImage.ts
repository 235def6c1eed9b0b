import { withoutHidden } from '../../../shared/hiddenCharacters'

const saveAs = (href: string, name: string) =>
  Object.assign(document.createElement('a'), { href, download: withoutHidden(name) }).click()

/** A link can't hold a large picture itself, so its bytes go behind a short address. */
function saveDataUrl(url: string, name: string): void {
  const comma = url.indexOf(',')
  const [type, encoding] = url.slice('data:'.length, comma).split(';')
  const data = url.slice(comma + 1)
  const bytes =
    encoding === 'base64'
      ? Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
      : decodeURIComponent(data)
  const address = URL.createObjectURL(new Blob([bytes], { type }))
  saveAs(address, name)
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

/** Rejects when the picture can't be had; resolves also when the user thinks better of it. */
export async function downloadImage(src: string, wantedName?: string): Promise<void> {
  const type = /^data:image\/(\w+)/.exec(src)?.[1] ?? 'png'
  const name = wantedName || `image.${type}`
  if (src.startsWith('data:')) return saveDataUrl(src, name)
  if (!/^https?:/i.test(src)) return saveAs(src, name)
  const { success, error } = await window.api.downloadFile({ url: src, filename: name })
  if (!success && error !== '用户取消') throw new Error(error)
}
