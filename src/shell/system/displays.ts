/*
 * Describes, for each platform, which commands tell the work areas and the dark preference, and
 * how to parse their output. Nothing is run here: callers get a command with its parser. Work
 * areas of all platforms pass through the same lines of four numbers, which become rectangles.
 */
import type { Rectangle } from '../types'

/**
 * `parse` fits the output of its own `command` alone, so the two must change together.
 */
interface Query<T> {
  command: [program: string, args: string[]]
  parse(output: Buffer): T
}

interface DisplayQuery {
  /** The primary display first. */
  workAreas: Query<Rectangle[]>
  prefersDark: Query<boolean>
}

/** Lines of "x y width height". */
const rectangles = (output: Buffer | string): Rectangle[] =>
  [...String(output).matchAll(/^(-?\d+) (-?\d+) (\d+) (\d+)\r?$/gm)].map((match) => {
    // The pattern has exactly four groups, which makes the cast hold. `x` and `y` may be negative,
    // for a display left of or above the primary one.
    const [x, y, width, height] = match.slice(1).map(Number) as [number, number, number, number]
    return { x, y, width, height }
  })

/**
 * Patterns must not have the `g` flag: `test` would then remember its position between calls.
 */
const contains = (pattern: RegExp) => (output: Buffer) => pattern.test(output.toString())

/**
 * AppKit counts `y` upwards from the bottom of the first screen, so it is flipped. On a screen
 * 1080 high, an area at 70 with height 985 starts 1080 - 70 - 985 = 25 from the top.
 */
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

/** "DP-1 connected primary 1920x1080+0+0 ..." as "0 0 1920 1080". */
const fromXrandr = (output: Buffer) =>
  rectangles(
    output
      .toString()
      .split('\n')
      .filter((line) => / connected /.test(line))
      .sort((a, b) => Number(b.includes(' primary ')) - Number(a.includes(' primary ')))
      .map((line) => /(\d+)x(\d+)\+(\d+)\+(\d+)/.exec(line))
      .map((match) => (match ? `${match[3]} ${match[4]} ${match[1]} ${match[2]}` : ''))
      .join('\n'),
  )

const WINDOWS_THEMES = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize'

export function displayQuery(platform: NodeJS.Platform): DisplayQuery {
  if (platform === 'darwin')
    return {
      workAreas: {
        command: ['osascript', ['-l', 'JavaScript', '-e', MAC_SCRIPT]],
        parse: rectangles,
      },
      prefersDark: {
        command: ['defaults', ['read', '-g', 'AppleInterfaceStyle']],
        parse: contains(/dark/i),
      },
    }
  // `AppsUseLightTheme` is 0 for dark, which `reg` prints as `0x0`; `0x1` doesn't match.
  if (platform === 'win32')
    return {
      workAreas: {
        command: ['powershell', ['-NoProfile', '-Command', WINDOWS_SCRIPT]],
        parse: rectangles,
      },
      prefersDark: {
        command: ['reg', ['query', WINDOWS_THEMES, '/v', 'AppsUseLightTheme']],
        parse: contains(/0x0\b/),
      },
    }
  // The space before `connected` in the filter keeps out `disconnected`. An output that is
  // connected but switched off has no geometry; it becomes an empty line, which `rectangles`
  // skips.
  return {
    workAreas: { command: ['xrandr', ['--current']], parse: fromXrandr },
    prefersDark: {
      command: ['gsettings', ['get', 'org.gnome.desktop.interface', 'color-scheme']],
      parse: contains(/dark/i),
    },
  }
}
