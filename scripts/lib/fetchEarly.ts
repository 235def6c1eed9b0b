import type { HtmlTagDescriptor, Plugin } from 'vite'

interface EarlyFiles {
  /** A module that the page's first one imports later, with all that it needs itself. */
  module: string
  /** Plain scripts, as the document sees them. */
  scripts: string[]
}

const link = (attrs: HtmlTagDescriptor['attrs']): HtmlTagDescriptor => ({
  tag: 'link',
  attrs,
  injectTo: 'head',
})

/** Has the browser fetch what the page's first script will ask for, instead of idling until it does. */
export function fetchEarly({ module, scripts }: EarlyFiles): Plugin {
  return {
    name: 'fetch-early',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const needed = new Set(chunks.filter((chunk) => chunk.facadeModuleId?.endsWith(module)))
        // A set goes on to what is added while it is walked through.
        for (const { imports } of needed)
          for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk)
        const files = [...needed].filter((chunk) => !chunk.isEntry)
        const styles = files.flatMap((chunk) => [...(chunk.viteMetadata?.importedCss ?? [])])
        return [
          ...files.map(({ fileName }) => ({ rel: 'modulepreload', href: `./${fileName}` })),
          ...styles.map((file) => ({ rel: 'preload', as: 'style', href: `./${file}` })),
        ]
          .map((attrs) => link({ ...attrs, crossorigin: true }))
          .concat(scripts.map((href) => link({ rel: 'preload', as: 'script', href })))
      },
    },
  }
}
