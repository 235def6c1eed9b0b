const LOCAL_IMAGE_RE = /^\/[^/].*\.(?:png|jpe?g|gif|webp|svg|bmp)$/i

/** An absolute path names a file, not a place below the page. */
export const toLocalImageUrl = (address: string): string =>
  LOCAL_IMAGE_RE.test(address) ? `file://${address}` : address
