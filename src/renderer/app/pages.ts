import type { Component } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import type { SidebarPage } from '../sidebar/sidebarPage'

export interface AppPage extends SidebarPage {
  path: string
  component: () => Promise<{ default: Component }>
  /** What a visit counts as. */
  board?: string
}

/** Every page of the application. */
export const PAGES: AppPage[] = [
  {
    name: 'home',
    path: '/',
    component: () => import('../home/HomePage.vue'),
    sidebar: { label: 'sidebar.nav.home', icon: 'edit_square' },
    board: 'home',
  },
  {
    name: 'canvas',
    path: '/canvas',
    component: () => import('../canvas/CanvasProjectList.vue'),
    sidebar: { label: 'sidebar.nav.canvas', icon: 'draw_abstract' },
    board: 'canvas',
  },
  {
    name: 'canvas-editor',
    path: '/canvas/:id',
    component: () => import('../canvas/CanvasEditor.vue'),
    sidebar: { within: 'canvas' },
    board: 'canvas',
  },
  {
    name: 'experts',
    path: '/experts',
    component: () => import('../experts/ExpertsPage.vue'),
    sidebar: { label: 'sidebar.nav.experts', icon: 'school' },
    board: 'experts',
  },
  {
    name: 'skills',
    path: '/skills',
    component: () => import('../skills/SkillsPage.vue'),
    sidebar: { label: 'sidebar.nav.skills', icon: 'extension' },
    board: 'skills',
  },
  {
    name: 'skills-installed',
    path: '/skills/installed',
    component: () => import('../skills/InstalledSkillsPage.vue'),
    sidebar: { within: 'skills' },
  },
  {
    name: 'events',
    path: '/events',
    component: () => import('../events/EventsPage.vue'),
    sidebar: { label: 'sidebar.nav.events', icon: 'celebration' },
    board: 'events',
  },
  { name: 'chat', path: '/chat', component: () => import('../chat/ChatPage.vue') },
  { name: 'settings', path: '/settings', component: () => import('../settings/SettingsPage.vue') },
  {
    name: 'landing',
    path: '/landing',
    component: () => import('../auth/pages/LandingPage.vue'),
    isSignedOut: true,
  },
  {
    name: 'login',
    path: '/login',
    component: () => import('../auth/pages/LoginPage.vue'),
    isSignedOut: true,
  },
]

export const pageNamed = (name: string) => PAGES.find((page) => page.name === name)

export const routes: RouteRecordRaw[] = PAGES.map(({ name, path, component }) => ({
  name,
  path,
  component,
}))
