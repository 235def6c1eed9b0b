/*
 * Maps the app's paths to its pages and keeps two lookups keyed by route name: which names belong
 * to signed-out users, and under which board a visit is counted. The lookups repeat the names as
 * plain strings, so a route renamed in the table must be renamed there as well.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * Each component is a dynamic import, so the router loads a page's module when it is first
 * navigated to.
 */
export const routes: RouteRecordRaw[] = [
  { path: '/', name: 'home', component: () => import('../../home/HomePage.vue') },
  { path: '/experts', name: 'experts', component: () => import('../../experts/ExpertsPage.vue') },
  { path: '/skills', name: 'skills', component: () => import('../../skills/SkillsPage.vue') },
  {
    path: '/skills/installed',
    name: 'skills-installed',
    component: () => import('../../skills/InstalledSkillsPage.vue'),
  },
  { path: '/events', name: 'events', component: () => import('../../events/EventsPage.vue') },
  {
    path: '/canvas',
    name: 'canvas',
    component: () => import('../../canvas/CanvasProjectList.vue'),
  },
  {
    path: '/canvas/:id',
    name: 'canvas-editor',
    // For /canvas/42 the editor gets '42' as params.id, while plain /canvas matches the list
    // above.
    component: () => import('../../canvas/CanvasEditor.vue'),
  },
  {
    path: '/settings',
    name: 'settings',
    component: () => import('../../settings/SettingsPage.vue'),
  },
  {
    path: '/landing',
    name: 'landing',
    component: () => import('../../auth/pages/LandingPage.vue'),
  },
  { path: '/login', name: 'login', component: () => import('../../auth/pages/LoginPage.vue') },
  { path: '/chat', name: 'chat', component: () => import('../../chat/ChatPage.vue') },
]

/** What only somebody who is signed out gets to see. */
export const AUTH_ROUTE_NAMES = new Set(['login', 'landing'])

/** Pages whose visits are counted, and as what. */
export const BOARD_BY_ROUTE: Record<string, string | undefined> = {
  home: 'home',
  experts: 'experts',
  skills: 'skills',
  events: 'events',
  canvas: 'canvas',
  'canvas-editor': 'canvas',
}
