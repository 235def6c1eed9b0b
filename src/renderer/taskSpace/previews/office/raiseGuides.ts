import { GUIDE_STYLE } from '../../../../shared/word/simplifyMarkup'

/** Puts phonetic guides above their words, behind which they were drawn in brackets. */
export function raiseGuides(drawn: Element): void {
  for (const guide of drawn.querySelectorAll(`.docx_${GUIDE_STYLE}`)) {
    let word = guide.previousElementSibling
    while (word && !word.textContent) word = word.previousElementSibling
    if (!word) continue
    const ruby = document.createElement('ruby')
    const above = document.createElement('rt')
    above.textContent = guide.textContent.slice(1, -1)
    guide.replaceWith(ruby)
    ruby.append(word, above)
  }
}
