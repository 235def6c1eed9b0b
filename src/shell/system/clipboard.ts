import type { Shell } from '../types'
import type { CommandRunner } from './run'

interface ClipboardTools {
  formats(): Promise<string[]>
  read(format: string): Promise<Buffer>
  write(text: string): Promise<unknown>
  textFormat: string
}

const lines = (output: Buffer) => output.toString('utf8').split(/\r?\n/).filter(Boolean)

const fromBase64 = (output: Buffer) => Buffer.from(output.toString('ascii'), 'base64')

const MAC_FORMATS = `ObjC.import('AppKit')
ObjC.deepUnwrap($.NSPasteboard.generalPasteboard.types).join('\\n')`
const MAC_READ = `ObjC.import('AppKit')
function run([format]) {
  const data = $.NSPasteboard.generalPasteboard.dataForType(format)
  return data.isNil() ? '' : data.base64EncodedStringWithOptions(0).js
}`

const WINDOWS_FORMATS = `Add-Type -AssemblyName System.Windows.Forms
[System.Windows.Forms.Clipboard]::GetDataObject().GetFormats()`
/** File names come as texts, but callers expect the bytes that the system keeps. */
/** Dropped files come as a list of names; callers expect the bytes that lie on the clipboard. */
const WINDOWS_READ = `Add-Type -AssemblyName System.Windows.Forms
$format = [Console]::In.ReadToEnd()
$isDrop = $format -eq 'CF_HDROP'
if ($isDrop) { $format = 'FileDrop' }
$value = [System.Windows.Forms.Clipboard]::GetData($format)
if ($null -eq $value) { exit }
if ($value -is [System.IO.Stream]) { $bytes = New-Object byte[] $value.Length; [void]$value.Read($bytes, 0, $bytes.Length) }
elseif ($value -is [array]) { $bytes = [Text.Encoding]::Unicode.GetBytes(($value -join [char]0) + [char]0 + [char]0) }
else { $bytes = [Text.Encoding]::UTF8.GetBytes($value) }
if ($isDrop) { $head = New-Object byte[] 20; $head[0] = 20; $head[16] = 1; $bytes = [byte[]]($head + $bytes) }
[Convert]::ToBase64String($bytes)`
const WINDOWS_WRITE = `[Console]::InputEncoding = [Text.Encoding]::UTF8
Set-Clipboard -Value ([Console]::In.ReadToEnd())`

function toolsFor(platform: NodeJS.Platform, { run }: CommandRunner): ClipboardTools {
  if (platform === 'darwin') {
    const script = (text: string, ...args: string[]) =>
      run('osascript', ['-l', 'JavaScript', '-e', text, ...args])
    return {
      textFormat: 'public.utf8-plain-text',
      formats: () => script(MAC_FORMATS).then(lines),
      read: (format) => script(MAC_READ, format).then(fromBase64),
      write: (text) => run('pbcopy', [], text),
    }
  }
  if (platform === 'win32') {
    const script = (text: string, input?: string) =>
      run('powershell', ['-NoProfile', '-STA', '-Command', text], input)
    return {
      textFormat: 'UnicodeText',
      formats: () => script(WINDOWS_FORMATS).then(lines),
      read: (format) => script(WINDOWS_READ, format).then(fromBase64),
      write: (text) => script(WINDOWS_WRITE, text),
    }
  }
  const xclip = (...args: string[]) => run('xclip', ['-selection', 'clipboard', ...args])
  return {
    textFormat: 'UTF8_STRING',
    formats: () => xclip('-o', '-t', 'TARGETS').then(lines),
    read: (format) => xclip('-o', '-t', format),
    write: (text) => run('xclip', ['-selection', 'clipboard'], text),
  }
}

export function createClipboard(
  platform: NodeJS.Platform,
  commands: CommandRunner,
): Shell['clipboard'] {
  const tools = toolsFor(platform, commands)
  return {
    // An empty clipboard makes the tools fail.
    formats: () => tools.formats().catch(() => []),
    read: (format) => tools.read(format).catch(() => Buffer.alloc(0)),
    readText: () =>
      tools.read(tools.textFormat).then(
        (text) => text.toString('utf8'),
        () => '',
      ),
    writeText: async (text) => void (await tools.write(text)),
  }
}
