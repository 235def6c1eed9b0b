/** How the highlighter calls the language of an extension, where that differs from the extension. */
const LANGUAGES: Record<string, string> = {
  js: 'javascript',
  jsx: 'javascript',
  ts: 'typescript',
  tsx: 'typescript',
  vue: 'xml',
  html: 'xml',
  htm: 'xml',
  py: 'python',
  rs: 'rust',
  h: 'c',
  rb: 'ruby',
  kt: 'kotlin',
  sh: 'bash',
  env: 'bash',
  bat: 'dos',
  ps1: 'powershell',
  yml: 'yaml',
  toml: 'ini',
}

export const extToHljsLang = (ext: string): string => LANGUAGES[ext] ?? ext
