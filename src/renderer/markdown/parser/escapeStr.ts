const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}
const SIGNS = Object.fromEntries(Object.entries(ESCAPES).map(([sign, escape]) => [escape, sign]))

export const escapeStr = (text: string): string =>
  text.replace(/[&<>"']/g, (sign) => ESCAPES[sign]!)

export const revertEscapeStr = (text: string): string =>
  text.replace(/&(?:amp|lt|gt|quot|#39);/g, (escape) => SIGNS[escape]!)
