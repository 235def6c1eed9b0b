/** Loads pictures ahead of the pointer that will ask for them, each once. */
export function createPreviewWarmer() {
  const warmed = new Set<string>()
  return function warmPreviewImage(address = ''): void {
    // What the page holds itself needs no loading.
    if (!/^(https?|sandbox-file):/i.test(address) || warmed.has(address)) return
    warmed.add(address)
    const image = new Image()
    image.decoding = 'async'
    image.src = address
  }
}
