import type { Rectangle } from '../types'
import type { CommandRunner } from './run'

const rectangles = (text: string): Rectangle[] =>
  [...text.matchAll(/^(-?\d+) (-?\d+) (\d+) (\d+)$/gm)].map((match) => {
    const [x, y, width, height] = match.slice(1).map(Number) as [number, number, number, number]
    return { x, y, width, height }
  })

const MAC_SCRIPT = `ObjC.import('AppKit')
const screens = $.NSScreen.screens.js
const top = screens[0].frame.size.height
screens.map((screen) => {
  const { origin, size } = screen.visibleFrame
  return [origin.x, top - origin.y - size.height, size.width, size.height].map(Math.round).join(' ')
}).join('\\n')`

const WINDOWS_SCRIPT = `Add-Type -AssemblyName System.Windows.Forms
[System.Windows.Forms.Screen]::AllScreens | Sort-Object -Property Primary -Descending | ForEach-Object {
  $a = $_.WorkingArea; "$($a.X) $($a.Y) $($a.Width) $($a.Height)" }`

/** "DP-1 connected primary 1920x1080+0+0 ..." as "0 0 1920 1080", the primary display first. */
const fromXrandr = (text: string) =>
  text
    .split('\n')
    .filter((line) => / connected /.test(line))
    .sort((a, b) => Number(b.includes(' primary ')) - Number(a.includes(' primary ')))
    .map((line) => /(\d+)x(\d+)\+(\d+)\+(\d+)/.exec(line))
    .map((match) => (match ? `${match[3]} ${match[4]} ${match[1]} ${match[2]}` : ''))
    .join('\n')

/** The work areas of the displays, the primary one first; throws when the system does not tell. */
export function readWorkAreas(platform: NodeJS.Platform, commands: CommandRunner): Rectangle[] {
  const read = (command: string, args: string[]) => commands.runSync(command, args).toString()
  const text =
    platform === 'darwin'
      ? read('osascript', ['-l', 'JavaScript', '-e', MAC_SCRIPT])
      : platform === 'win32'
        ? read('powershell', ['-NoProfile', '-Command', WINDOWS_SCRIPT]).replace(/\r/g, '')
        : fromXrandr(read('xrandr', ['--current']))
  const areas = rectangles(text)
  if (areas.length === 0) throw new Error('The displays could not be read')
  return areas
}

const DARK_QUERY: Partial<Record<NodeJS.Platform, [string, string[], RegExp]>> = {
  darwin: ['defaults', ['read', '-g', 'AppleInterfaceStyle'], /dark/i],
  win32: [
    'reg',
    [
      'query',
      'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize',
      '/v',
      'AppsUseLightTheme',
    ],
    /0x0\b/,
  ],
  linux: ['gsettings', ['get', 'org.gnome.desktop.interface', 'color-scheme'], /dark/i],
}

export function readPrefersDark(platform: NodeJS.Platform, commands: CommandRunner): boolean {
  const query = DARK_QUERY[platform]
  if (!query) return false
  try {
    const [command, args, isDark] = query
    return isDark.test(commands.runSync(command, args).toString())
  } catch {
    return false
  }
}
