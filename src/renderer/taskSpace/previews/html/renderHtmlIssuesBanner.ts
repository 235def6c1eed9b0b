import { t } from '../../../i18n'
import { element, symbol } from '../../../ui/element'
import type { HtmlIssue } from './checkHtmlSyntax'

const drawIssue = ({ level, message }: HtmlIssue) =>
  element(
    'li',
    '',
    {},
    element(
      'span',
      `task-space__html-issue-badge is-${level}`,
      {},
      t(level === 'error' ? 'taskSpace.htmlIssueError' : 'taskSpace.htmlIssueWarn'),
    ),
    ` ${message}`,
  )

/** What is wrong with a page, above it; the list folds away. */
export function renderHtmlIssuesBanner(issues: HtmlIssue[]): HTMLElement[] {
  if (issues.length === 0) return []
  const isError = issues.some(({ level }) => level === 'error')
  const title = t(isError ? 'taskSpace.htmlIssuesErrorTitle' : 'taskSpace.htmlIssuesWarnTitle')
  const list = element('ul', 'task-space__html-issues', {}, ...issues.map(drawIssue))
  const arrow = symbol('expand_less')
  const toggle = element(
    'button',
    'task-space__html-issues-toggle task-space__icon-btn',
    { type: 'button', title: t('taskSpace.htmlIssuesToggle'), 'aria-expanded': 'true' },
    arrow,
  )
  toggle.addEventListener('click', () => {
    list.hidden = !list.hidden
    arrow.textContent = list.hidden ? 'expand_more' : 'expand_less'
    toggle.setAttribute('aria-expanded', String(!list.hidden))
  })
  const header = element(
    'div',
    'task-space__html-issues-header',
    {},
    symbol(isError ? 'error' : 'warning'),
    element('span', '', {}, title),
    toggle,
  )
  const className = `task-space__html-issues-banner is-${isError ? 'error' : 'warn'}`
  return [element('div', className, {}, header, list)]
}
