// Media types by extension. Which of them are served, shown or uploaded is each place's own choice.

/** Pictures that a browser shows. */
export const IMAGE_TYPES = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  bmp: 'image/bmp',
  ico: 'image/x-icon',
}

export const FILM_TYPES = {
  mp4: 'video/mp4',
  webm: 'video/webm',
  mov: 'video/quicktime',
  ogv: 'video/ogg',
  mkv: 'video/x-matroska',
  avi: 'video/x-msvideo',
  m4v: 'video/x-m4v',
}

export const SOUND_TYPES = {
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  m4a: 'audio/mp4',
  flac: 'audio/flac',
  aac: 'audio/aac',
}

const OPEN = 'application/vnd.openxmlformats-officedocument'

export const OFFICE_TYPES = {
  docx: `${OPEN}.wordprocessingml.document`,
  doc: 'application/msword',
  xlsx: `${OPEN}.spreadsheetml.sheet`,
  xls: 'application/vnd.ms-excel',
  pptx: `${OPEN}.presentationml.presentation`,
  ppt: 'application/vnd.ms-powerpoint',
}

export const ARCHIVE_TYPES = {
  zip: 'application/zip',
  tar: 'application/x-tar',
  gz: 'application/gzip',
  tgz: 'application/gzip',
  '7z': 'application/x-7z-compressed',
  rar: 'application/vnd.rar',
}

/**
 * Key order decides what extensionOfType answers when several extensions share a type, since it
 * takes the first match: jpg before jpeg, gz before tgz, txt before log and toml. Add an alias
 * after the usual extension, or the answer changes.
 */
const TYPES: Record<string, string> = {
  ...IMAGE_TYPES,
  avif: 'image/avif',
  heic: 'image/heic',
  heif: 'image/heif',
  ...FILM_TYPES,
  ...SOUND_TYPES,
  ...OFFICE_TYPES,
  ...ARCHIVE_TYPES,
  pdf: 'application/pdf',
  woff: 'font/woff',
  woff2: 'font/woff2',
  ttf: 'font/ttf',
  wasm: 'application/wasm',
  txt: 'text/plain',
  log: 'text/plain',
  toml: 'text/plain',
  md: 'text/markdown',
  markdown: 'text/markdown',
  html: 'text/html',
  htm: 'text/html',
  css: 'text/css',
  csv: 'text/csv',
  xml: 'text/xml',
  yaml: 'text/yaml',
  yml: 'text/yaml',
  json: 'application/json',
  map: 'application/json',
  js: 'application/javascript',
  mjs: 'application/javascript',
  cjs: 'application/javascript',
  jsx: 'application/javascript',
  ts: 'text/typescript',
  tsx: 'text/typescript',
  py: 'text/x-python',
  java: 'text/x-java',
  go: 'text/x-go',
  rs: 'text/x-rust',
  c: 'text/x-c',
  h: 'text/x-c',
  cpp: 'text/x-c++',
  sh: 'text/x-shellscript',
}

export const OCTET_STREAM = 'application/octet-stream'

/**
 * Takes off one leading dot, so ".PNG" becomes "png"; "tar.gz" stays whole, has no key and ends as
 * OCTET_STREAM.
 */
const withoutDot = (extension: string) => extension.replace(/^\./, '').toLowerCase()

/** Of an extension, with its dot or without. */
export function mediaTypeOf(extension: string): string {
  const name = withoutDot(extension)
  // Own keys only: "constructor" would otherwise find what plain objects inherit, and a function
  // would come back in place of a string.
  return Object.hasOwn(TYPES, name) ? TYPES[name]! : OCTET_STREAM
}

/**
 * Case counts, and only the two application types must match to the end: "text/css; charset=utf-8"
 * passes, "application/json; charset=utf-8" does not.
 */
export const isTextType = (mediaType: string): boolean =>
  /^text\/|^application\/(?:javascript|json)$/.test(mediaType)

/** As it is served. */
export function contentTypeOf(extension: string): string {
  const type = mediaTypeOf(extension)
  return isTextType(type) ? `${type}; charset=utf-8` : type
}

/** The usual one of a type, whatever parameters that carries. */
export function extensionOfType(mediaType: string): string | undefined {
  const type = mediaType.split(';')[0]!.trim().toLowerCase().replace('image/jpg', 'image/jpeg')
  // "image/JPG; q=1" has become "image/jpeg" by now and gives "jpg". OCTET_STREAM is no value of
  // the table, so the fallback of mediaTypeOf leads to undefined here and not back to an
  // extension.
  return Object.keys(TYPES).find((extension) => TYPES[extension] === type)
}
