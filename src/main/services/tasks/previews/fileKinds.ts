/*
 * Builds one table from file extensions to the way a file is previewed, out of the shared media
 * types and two lists of its own. The table's keys have no dot and are compared as they stand, so
 * `kindOf` expects a lower-case extension with its dot, such as ".md".
 */
import {
  ARCHIVE_TYPES,
  FILM_TYPES,
  IMAGE_TYPES,
  mediaTypeOf,
  OCTET_STREAM,
  OFFICE_TYPES,
  SOUND_TYPES,
} from '../../../../shared/mediaTypes'

type Kind = 'image' | 'pdf' | 'video' | 'audio' | 'binary' | 'text'

interface FileKind {
  kind: Kind
  /** Absent for texts. */
  mime?: string
}

const TYPES: [kind: Kind, extensions: Record<string, string>][] = [
  ['image', IMAGE_TYPES],
  ['pdf', { pdf: mediaTypeOf('pdf') }],
  ['video', FILM_TYPES],
  ['audio', SOUND_TYPES],
  ['binary', { ...OFFICE_TYPES, ...ARCHIVE_TYPES }],
]

/**
 * The list must start and end with a name: a blank there would add an empty name, and files
 * without an extension would then count as binary.
 */
const OTHER_BINARIES = `rtf odt ods odp epub mobi bz2 xz exe dll so dylib bin dat class jar wasm db
  sqlite sqlite3 mdb ttf otf woff woff2 eot psd ai sketch fig xd`

const TEXTS = `txt md json js ts jsx tsx css scss html xml yaml yml py go java vue sql csv log toml ini
  env sh bash bat rb php rs c cpp h swift kt dart lua r less markdown`

/**
 * On a repeated name the later entry wins, so texts come before binaries in rank.
 */
const kinds = new Map<string, FileKind>([
  ...TYPES.flatMap(([kind, extensions]) =>
    Object.entries(extensions).map(([name, mime]): [string, FileKind] => [name, { kind, mime }]),
  ),
  ...OTHER_BINARIES.split(/\s+/).map((name): [string, FileKind] => [
    name,
    { kind: 'binary', mime: OCTET_STREAM },
  ]),
  ...TEXTS.split(/\s+/).map((name): [string, FileKind] => [name, { kind: 'text' }]),
])

/** Undefined for a file that only its content tells about. */
export const kindOf = (extension: string): FileKind | undefined => kinds.get(extension.slice(1))
