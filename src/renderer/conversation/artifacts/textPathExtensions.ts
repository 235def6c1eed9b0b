// Which names in an answer are taken for files, by their ending.

const words = (text: string) => text.split(/\s+/)

/** Endings that a name without any folder must have. */
export const BASE_ARTIFACT_EXTS = words(
  `pdf pptx ppt docx doc xlsx xls csv tsv rtf odt ods odp wps epub txt md markdown json
  png jpg jpeg gif svg webp bmp ico tif tiff heic heif psd ai eps raw
  mp3 wav aac flac ogg m4a wma mid midi
  mp4 mov avi mkv webm flv wmv m4v mpg mpeg 3gp
  zip rar 7z tar gz bz2 xz zst
  ttf otf woff woff2
  sketch fig xd key stl obj fbx gltf glb blend xmind mmap drawio
  html htm`,
)

const CODE_ARTIFACT_EXTS = words(
  `css js jsx ts tsx vue py java c cpp h hpp cs go rs rb php swift kt kts scala r pl dart lua sql ipynb
  sh bash bat ps1 cmd
  ini conf config toml yaml yml xml env properties
  sqlite db parquet feather npy npz pkl pickle`,
)

export const PATH_ARTIFACT_EXTS: ReadonlySet<string> = new Set([
  ...BASE_ARTIFACT_EXTS,
  ...CODE_ARTIFACT_EXTS,
])
