export const blobToDataUrl = (blob: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error ?? new Error('FileReader error')))
    reader.readAsDataURL(blob)
  })

/** The bytes of a data URL as a file. */
export function dataUrlToFile(dataUrl: string, name: string, type: string): File {
  const content = atob(dataUrl.slice(dataUrl.indexOf(',') + 1))
  const bytes = new Uint8Array(content.length)
  // A callback for each byte of a large file would block the page for seconds.
  for (let index = 0; index < content.length; index++) bytes[index] = content.charCodeAt(index)
  return new File([bytes], name, { type })
}
