const MEDIA_TYPES: Record<string, string> = {
  'image/png': 'png',
  'image/jpeg': 'jpg jpeg',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/bmp': 'bmp',
  'image/svg+xml': 'svg',
  'image/heic': 'heic',
  'image/heif': 'heif',
  'application/pdf': 'pdf',
  'text/plain': 'txt log toml',
  'text/markdown': 'md',
  'application/json': 'json',
  'text/csv': 'csv',
  'text/html': 'html htm',
  'text/css': 'css',
  'application/javascript': 'js mjs cjs jsx',
  'text/typescript': 'ts tsx',
  'text/x-python': 'py',
  'text/x-java': 'java',
  'text/x-go': 'go',
  'text/x-rust': 'rs',
  'text/x-c': 'c h',
  'text/x-c++': 'cpp',
  'text/x-shellscript': 'sh',
  'text/yaml': 'yaml yml',
  'text/xml': 'xml',
  'application/msword': 'doc',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.ms-powerpoint': 'ppt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  'application/zip': 'zip',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'audio/mpeg': 'mp3',
  'audio/wav': 'wav',
}

const BY_EXTENSION = new Map(
  Object.entries(MEDIA_TYPES).flatMap(([type, extensions]) =>
    extensions.split(' ').map((extension) => [extension, type] as const),
  ),
)

export const mediaTypeOf = (name: string): string =>
  BY_EXTENSION.get(/\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '') ?? 'application/octet-stream'
