/** What the sidebar knows of a page of the application. */
export interface SidebarPage {
  name: string
  /** Its entry, in the order of the pages, or the page whose entry it shares. */
  sidebar?: { label: string; icon: string } | { within: string }
  /** Only somebody who is signed out gets to see it, and without the sidebar. */
  isSignedOut?: true
}

/** The entries of the main navigation: a page each, by route name. */
export const navItemsOf = (pages: SidebarPage[]) =>
  pages.flatMap(({ name, sidebar }) =>
    sidebar && 'icon' in sidebar ? [{ page: name, ...sidebar }] : [],
  )
