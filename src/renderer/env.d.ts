declare module 'virtual:icon-font' {
  /** A font with just the symbols that the page names. */
  const source: string
  export default source
}
