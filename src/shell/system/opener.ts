import path from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Shell } from '../types'
import type { CommandRunner } from './run'

type Command = [string, string[]]

/** `explorer` and `open` take the address as one argument, so nothing in it becomes a command. */
const openCommand = (platform: NodeJS.Platform, target: string): Command => {
  if (platform === 'darwin') return ['open', [target]]
  if (platform === 'win32') return ['rundll32', ['url.dll,FileProtocolHandler', target]]
  return ['xdg-open', [target]]
}

const revealCommand = (platform: NodeJS.Platform, file: string): Command => {
  if (platform === 'darwin') return ['open', ['-R', file]]
  if (platform === 'win32') return ['explorer', ['/select,', file]]
  const arguments_ = [
    '--session',
    // Without a reply nobody learns that there is no such file manager.
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '--type=method_call',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    `array:string:${pathToFileURL(file).href}`,
    'string:',
  ]
  return ['dbus-send', arguments_]
}

export function createOpener(platform: NodeJS.Platform, commands: CommandRunner): Shell['opener'] {
  const open = (target: string) => commands.launch(...openCommand(platform, target))
  // The file manager of Windows reports a failure whatever happens.
  const reveal = platform === 'win32' ? commands.detach : commands.launch
  return {
    openExternal: open,
    openPath: (file) =>
      open(path.resolve(file)).then(
        () => '',
        (error: Error) => error.message,
      ),
    showItemInFolder(file) {
      const target = path.resolve(file)
      reveal(...revealCommand(platform, target))
        // Without a file manager that can mark the file, its folder is the next best.
        .catch(() => open(path.dirname(target)))
        .catch(() => {})
    },
  }
}
