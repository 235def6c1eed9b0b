/** Parts of formulas that the renderer leaves out, or fails at, in the form of others that it draws alike. */
const FORMS: [RegExp, string][] = [
  [/<m:(d|acc|bar|groupChr)>(?!\s*<m:\1Pr)/g, '$&<m:$1Pr></m:$1Pr>'],
  [/<m:accPr>/g, '$&<m:chr m:val="^"/><m:vertJc m:val="bot"/>'],
  [/(<\/?m:)acc(Pr)?>/g, '$1groupChr$2>'],
  [/(<\/?m:)(?:sSubSup|limUpp)>/g, '$1sSup>'],
  [/(<\/?m:)(?:borderBox|phant)>/g, '$1box>'],
]

export const writeKnownFormulas = (markup: string): string =>
  markup.includes('<m:oMath')
    ? FORMS.reduce((written, [form, known]) => written.replace(form, known), markup)
    : markup

/** Of a base with two scripts, which was drawn as one with a single script. */
export function parseScripts(drawn: Element): void {
  for (const script of drawn.querySelectorAll('msup')) {
    if (script.children.length < 3) continue
    const both = document.createElementNS(script.namespaceURI, 'msubsup')
    both.append(...script.children)
    script.replaceWith(both)
  }
}
