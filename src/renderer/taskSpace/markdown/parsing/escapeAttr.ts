const REFERENCES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

export const escapeAttr = (text: string): string =>
  text.replace(/[&<>"']/g, (sign) => REFERENCES[sign]!)
