/** The entries of the main navigation: a page each, by route name. */
export const navItems = [
  { page: 'home', label: 'sidebar.nav.home', icon: 'edit_square' },
  { page: 'canvas', label: 'sidebar.nav.canvas', icon: 'draw_abstract' },
  { page: 'experts', label: 'sidebar.nav.experts', icon: 'school' },
  { page: 'skills', label: 'sidebar.nav.skills', icon: 'extension' },
  { page: 'events', label: 'sidebar.nav.events', icon: 'celebration' },
]
