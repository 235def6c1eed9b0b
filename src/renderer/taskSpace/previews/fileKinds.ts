/*
 * Sorts files into kinds by their extension alone, without a look at the content. The media checks
 * take an extension as getExtFromPath returns it, the others take a whole path.
 */
import { fileNameOf } from '../../../shared/artifactPaths'
import { FILM_TYPES, IMAGE_TYPES, SOUND_TYPES } from '../../../shared/mediaTypes'

/**
 * A blank at either end of the text would add an empty word, and then files without an extension
 * would count as code.
 */
const words = (text: string): ReadonlySet<string> => new Set(text.split(/\s+/))

const CODE = words(
  `js ts jsx tsx vue css scss less py go java rs c cpp h rb php swift kt dart lua r sh bash bat ps1 sql
  json yaml yml xml html htm toml ini env`,
)

/** In lower case; empty for a path without a dot, or with none after it. */
export function getExtFromPath(path: string): string {
  // Taking the name first keeps dots in folders out: "v1.2/Makefile" gives an empty text, ".env"
  // gives "env".
  const name = fileNameOf(path)
  return name.includes('.') ? name.slice(name.lastIndexOf('.') + 1).toLowerCase() : ''
}

/**
 * An own key is required, so that an extension like "constructor" is not found on the prototype.
 */
export const isImageExt = (ext: string): boolean => Object.hasOwn(IMAGE_TYPES, ext)
export const isVideoExt = (ext: string): boolean => Object.hasOwn(FILM_TYPES, ext)
export const isAudioExt = (ext: string): boolean => Object.hasOwn(SOUND_TYPES, ext)

export const isHtmlFile = (path: string): boolean => /\.html?$/i.test(path)
export const isMarkdownFile = (path: string): boolean => /\.(?:md|markdown)$/i.test(path)
export const isCodeFile = (path: string): boolean => CODE.has(getExtFromPath(path))
