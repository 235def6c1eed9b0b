import { FilterXSS } from 'xss'

const HANDLER_RE = /([\s"'/])on(?=\w+\s*=)/i

const filter = new FilterXSS({
  onTag: (_tag, html) => html.replace(new RegExp(HANDLER_RE, 'gi'), '$1data-on'),
  escapeHtml: (text) => text,
  allowCommentTag: true,
})

/** The page's policy notes each handler as soon as markup is read, even though none is ever alive. */
export const disarmHandlers = (markup: string): string =>
  HANDLER_RE.test(markup) ? filter.process(markup) : markup
