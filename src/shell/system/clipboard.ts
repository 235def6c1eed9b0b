/*
 * Reads one clipboard format as raw bytes by running a tool of the system. The platform picks the
 * command once, when the clipboard is created; each read then runs it afresh. On macOS and Windows
 * a script prints base64, which is decoded here, while Linux delivers the bytes directly.
 */
import type { Shell } from '../types'
import type { CommandRunner } from './run'

/**
 * Text output could change bytes such as 0 or 13 on the way. No output decodes to an empty buffer,
 * so a missing format is no error.
 */
const fromBase64 = (output: Buffer) => Buffer.from(output.toString('ascii'), 'base64')

const MAC_READ = `ObjC.import('AppKit')
function run([format]) {
  const data = $.NSPasteboard.generalPasteboard.dataForType(format)
  return data.isNil() ? '' : data.base64EncodedStringWithOptions(0).js
}`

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

function reader(
  platform: NodeJS.Platform,
  { run }: CommandRunner,
): (format: string) => Promise<Buffer> {
  if (platform === 'darwin')
    return (format) =>
      run('osascript', ['-l', 'JavaScript', '-e', MAC_READ, format]).then(fromBase64)
  // The Windows Forms clipboard works only in a single-threaded apartment, hence `-STA`.
  if (platform === 'win32')
    return (format) =>
      run('powershell', ['-NoProfile', '-STA', '-Command', WINDOWS_READ], format).then(fromBase64)
  // `xclip` writes the bytes themselves, so decoding them would spoil them.
  return (format) => run('xclip', ['-selection', 'clipboard', '-o', '-t', format])
}

export function createClipboard(
  platform: NodeJS.Platform,
  commands: CommandRunner,
): Shell['clipboard'] {
  const read = reader(platform, commands)
  // An empty clipboard makes the tools fail.
  return { read: (format) => read(format).catch(() => Buffer.alloc(0)) }
}
