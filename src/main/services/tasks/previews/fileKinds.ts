import { IMAGE_TYPES } from '../../../../shared/imageTypes'
import { OFFICE_TYPES } from '../../../../shared/officeTypes'

type Kind = 'image' | 'pdf' | 'video' | 'audio' | 'binary' | 'text'

interface FileKind {
  kind: Kind
  /** Absent for texts. */
  mime?: string
}

const OCTET_STREAM = 'application/octet-stream'

const TYPES: [kind: Kind, extensions: Record<string, string>][] = [
  ['image', IMAGE_TYPES],
  ['pdf', { pdf: 'application/pdf' }],
  ['video', { mp4: 'video/mp4', webm: 'video/webm', mov: 'video/quicktime', ogv: 'video/ogg' }],
  [
    'audio',
    {
      mp3: 'audio/mpeg',
      wav: 'audio/wav',
      ogg: 'audio/ogg',
      aac: 'audio/aac',
      flac: 'audio/flac',
      m4a: 'audio/mp4',
    },
  ],
  [
    'binary',
    {
      ...OFFICE_TYPES,
      zip: 'application/zip',
      tar: 'application/x-tar',
      gz: 'application/gzip',
      tgz: 'application/gzip',
      '7z': 'application/x-7z-compressed',
      rar: 'application/vnd.rar',
    },
  ],
]

const OTHER_BINARIES = `rtf odt ods odp epub mobi bz2 xz exe dll so dylib bin dat class jar wasm db
  sqlite sqlite3 mdb ttf otf woff woff2 eot psd ai sketch fig xd`

const TEXTS = `txt md json js ts jsx tsx css scss html xml yaml yml py go java vue sql csv log toml ini
  env sh bash bat rb php rs c cpp h swift kt dart lua r less markdown`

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
