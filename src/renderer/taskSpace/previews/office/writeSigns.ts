import { signOf } from '../../../../shared/text/signOf'

const write = (text: string, font: Element) =>
  Array.from(
    text,
    (letter) => signOf(font.getAttribute('typeface') ?? '', letter.codePointAt(0)!) ?? letter,
  ).join('')

/** Slides name signs by letters of fonts that only some systems have. */
export function writeSigns(markup: string): string {
  if (!/typeface="(?:W[ei]\w+dings|Symbol)/.test(markup)) return markup
  const slide = new DOMParser().parseFromString(markup, 'application/xml')
  for (const bullet of slide.querySelectorAll('buFont + buChar'))
    bullet.setAttribute('char', write(bullet.getAttribute('char')!, bullet.previousElementSibling!))
  for (const font of slide.querySelectorAll('r > rPr > latin, r > rPr > sym')) {
    const text = font.parentElement!.nextElementSibling
    // A font of signs may also be named beside the one in which words are written.
    if (text && (font.localName === 'latin' || text.textContent.trim().length === 1))
      text.textContent = write(text.textContent, font)
  }
  return new XMLSerializer().serializeToString(slide)
}
