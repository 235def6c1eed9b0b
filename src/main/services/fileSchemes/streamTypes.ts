/*
 * Maps a file's extension to the content type it is served with, and tells whether it is a web
 * page or a picture that may be cached. The lookups expect the form `extensionOf` gives, lower
 * case and without the dot.
 */
import path from 'node:path'
import { IMAGE_TYPES } from '../../../shared/imageTypes'

/** Media types of workspace files, by extension. */
const SANDBOX_STREAM_MIME: Record<string, string> = {
  mp4: 'video/mp4',
  webm: 'video/webm',
  mov: 'video/quicktime',
  ogv: 'video/ogg',
  mkv: 'video/x-matroska',
  avi: 'video/x-msvideo',
  m4v: 'video/x-m4v',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  m4a: 'audio/mp4',
  flac: 'audio/flac',
  ogg: 'audio/ogg',
  aac: 'audio/aac',
  ...IMAGE_TYPES,
  pdf: 'application/pdf',
  html: 'text/html',
  htm: 'text/html',
  css: 'text/css',
  js: 'application/javascript',
  mjs: 'application/javascript',
  json: 'application/json',
  txt: 'text/plain',
  md: 'text/markdown',
}

const TEXTS = new Set(['html', 'htm', 'css', 'js', 'mjs', 'json', 'txt', 'md'])
const CACHED_IMAGES = new Set(['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp', 'ico', 'avif', 'svg'])

export const extensionOf = (file: string) => path.posix.extname(file).slice(1).toLowerCase()

/**
 * `hasOwn` keeps inherited names out: a file `a.constructor` gets the octet-stream fallback, not a
 * function of `Object.prototype`.
 */
export const streamTypeOf = (extension: string) =>
  Object.hasOwn(SANDBOX_STREAM_MIME, extension)
    ? SANDBOX_STREAM_MIME[extension]!
    : 'application/octet-stream'

/**
 * `md` gives `text/markdown; charset=utf-8`; `svg` is not among the texts and gets no charset.
 */
export const withCharset = (extension: string) =>
  streamTypeOf(extension) + (TEXTS.has(extension) ? '; charset=utf-8' : '')

export const isWebPage = (extension: string) => extension === 'html' || extension === 'htm'

export const isCacheableImageExt = (extension: string) => CACHED_IMAGES.has(extension)
