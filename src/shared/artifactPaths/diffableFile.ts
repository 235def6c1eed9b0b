/** Files whose changes can be shown line by line, and which are read as text. */
export const SANDBOX_TEXT_EXTS: ReadonlySet<string> = new Set(
  `txt md markdown json yaml yml toml xml csv log html htm css scss less js ts jsx tsx vue py go java
  rs c cpp h hpp rb php sh bash sql ini env gitignore dockerfile makefile`.split(/\s+/),
)

/** A name without a dot counts as its own extension, so that "Makefile" is found. */
export const isDiffableChangeFile = (path: string): boolean =>
  SANDBOX_TEXT_EXTS.has(path.slice(path.lastIndexOf('.') + 1).toLowerCase())
