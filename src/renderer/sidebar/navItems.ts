import { pageNamed, PAGES } from '../app/pages'

/** The entries of the main navigation: a page each, by route name. */
export const navItems = PAGES.flatMap(({ name, sidebar }) =>
  sidebar && 'icon' in sidebar ? [{ page: name, ...sidebar }] : [],
)

/** The entry that is marked while a page is shown. */
export function entryOf(page: string): string {
  const sidebar = pageNamed(page)?.sidebar
  return sidebar && 'within' in sidebar ? sidebar.within : page
}
