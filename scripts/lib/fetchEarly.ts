import type { Plugin } from 'vite'

/** Has the browser fetch the plain scripts that the page's first module will ask for, instead of idling until it does. */
export function fetchEarly(scripts: string[]): Plugin {
  const toLink = (href: string) => ({
    tag: 'link',
    attrs: { rel: 'preload', as: 'script', href },
    injectTo: 'head' as const,
  })
  return { name: 'fetch-early', transformIndexHtml: () => scripts.map(toLink) }
}
