// The parser's plug-ins come without types.
declare module 'markdown-it-*' {
  import type { MarkdownIt } from 'markdown-it'

  type Plugin = (parser: MarkdownIt, options?: object) => void
  const plugin: Plugin
  export default plugin
  export const full: Plugin
}
