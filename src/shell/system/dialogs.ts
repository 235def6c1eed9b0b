/*
 * Shows file and error dialogs through tools of the system: `osascript` on macOS, PowerShell on
 * Windows and `zenity` elsewhere. A file dialog starts as one question that is passed to the
 * platform's tool, which prints the picked paths one to a line for `ask` to split. Cancelling
 * gives an empty list, while a tool that can't be started rejects. Error dialogs go another way:
 * they are started detached and nobody waits for them.
 */
import type { FileFilter, OpenDialogOptions, SaveDialogOptions, Shell } from '../types'
import type { CommandRunner } from './run'

/**
 * Crosses to the scripts as JSON, so the property names here must match those that both scripts
 * read.
 */
interface FileQuestion {
  mode: 'open' | 'save'
  title: string
  defaultPath: string
  filters: FileFilter[]
  folder: boolean
  multiple: boolean
}

/**
 * A single pick is no array, so `concat` makes both cases a list. The extension `*` is dropped,
 * and with none left `ofType` is omitted, which allows all files. Of `defaultPath` just the last
 * part is used, as the suggested name when saving. The doubled backslash leaves `\n` for the
 * script to interpret.
 */
const MAC_SCRIPT = `function run([text]) {
  const question = JSON.parse(text)
  const app = Application.currentApplication()
  app.includeStandardAdditions = true
  const types = question.filters.flatMap((filter) => filter.extensions).filter((one) => one !== '*')
  const prompt = question.title ? { withPrompt: question.title } : {}
  const name = question.defaultPath.split('/').pop()
  const picked = question.mode === 'save'
    ? app.chooseFileName({ ...prompt, ...(name && { defaultName: name }) })
    : question.folder
      ? app.chooseFolder({ ...prompt, multipleSelectionsAllowed: question.multiple })
      : app.chooseFile({ ...prompt, multipleSelectionsAllowed: question.multiple,
          ...(types.length && { ofType: types }) })
  return [].concat(picked).map(String).join('\\n')
}`

/**
 * Both encodings are set before the question is read, or names outside the console's code page
 * would be garbled. A filter for png and jpg named Images becomes `Images|*.png;*.jpg`. Cancelling
 * prints nothing and still succeeds, so it reaches `ask` as empty output.
 */
const WINDOWS_SCRIPT = `[Console]::InputEncoding = [Console]::OutputEncoding = [Text.Encoding]::UTF8
Add-Type -AssemblyName System.Windows.Forms
$q = [Console]::In.ReadToEnd() | ConvertFrom-Json
if ($q.folder) {
  $d = New-Object System.Windows.Forms.FolderBrowserDialog
  $d.Description = $q.title
  if ($d.ShowDialog() -eq 'OK') { $d.SelectedPath }
} else {
  if ($q.mode -eq 'save') { $d = New-Object System.Windows.Forms.SaveFileDialog }
  else { $d = New-Object System.Windows.Forms.OpenFileDialog; $d.Multiselect = $q.multiple }
  $d.Title = $q.title
  $d.FileName = $q.defaultPath
  $d.Filter = ($q.filters | ForEach-Object { $_.name + '|' + (($_.extensions | ForEach-Object { '*.' + $_ }) -join ';') }) -join '|'
  if ($d.ShowDialog() -eq 'OK') { $d.FileNames }
}`

/**
 * The separator is a line break because `ask` splits there; paths may well contain zenity's usual
 * `|`. Empty titles and paths are left out instead of being passed as empty options.
 */
const zenityArguments = (question: FileQuestion) => [
  '--file-selection',
  '--separator=\n',
  ...(question.title ? [`--title=${question.title}`] : []),
  ...(question.defaultPath ? [`--filename=${question.defaultPath}`] : []),
  ...(question.mode === 'save' ? ['--save', '--confirm-overwrite'] : []),
  ...(question.folder ? ['--directory'] : []),
  ...(question.multiple ? ['--multiple'] : []),
  ...question.filters.map(
    ({ name, extensions }) =>
      `--file-filter=${name} | ${extensions.map((e) => `*.${e}`).join(' ')}`,
  ),
]

/** PowerShell ends a text at any of these quotes, unless it stands twice. */
const quoted = (text: string) => `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`

function errorCommand(
  platform: NodeJS.Platform,
  title: string,
  message: string,
): [command: string, args: string[]] {
  if (platform === 'darwin') {
    // Title and message arrive as `t` and `m`, apart from the script, so they need no quoting.
    const script = ['on run {t, m}', 'display alert t message m as critical', 'end run']
    return ['osascript', [...script.flatMap((line) => ['-e', line]), title, message]]
  }
  if (platform === 'win32') {
    const script = `Add-Type -AssemblyName System.Windows.Forms
[void][System.Windows.Forms.MessageBox]::Show(${quoted(message)}, ${quoted(title)}, 'OK', 'Error')`
    // `-EncodedCommand` expects base64 of UTF-16LE; it also spares the script another round of
    // quoting on the command line.
    const encoded = Buffer.from(script, 'utf16le').toString('base64')
    return ['powershell', ['-NoProfile', '-EncodedCommand', encoded]]
  }
  // Without `--no-markup` zenity would read `<` or `&` in a message as markup.
  return ['zenity', ['--error', `--title=${title}`, '--no-markup', `--text=${message}`]]
}

/** The dialogs end with a failure when the user cancels; only a tool that can't be started is worth telling. */
const isMissingTool = (error: unknown) =>
  // Which code the system gives depends on the folders of PATH.
  (error as NodeJS.ErrnoException).syscall?.startsWith('spawn') ?? false

export function createDialogs(
  platform: NodeJS.Platform,
  { run, detach }: CommandRunner,
): Shell['dialogs'] {
  function start(question: FileQuestion): Promise<Buffer> {
    const text = JSON.stringify(question)
    // macOS takes the question as an argument of `run`, Windows on standard input.
    if (platform === 'darwin') return run('osascript', ['-l', 'JavaScript', '-e', MAC_SCRIPT, text])
    if (platform === 'win32')
      return run('powershell', ['-NoProfile', '-STA', '-Command', WINDOWS_SCRIPT], text)
    return run('zenity', zenityArguments(question))
  }

  async function ask(
    mode: FileQuestion['mode'],
    options: OpenDialogOptions & SaveDialogOptions,
  ): Promise<string[]> {
    const { title = '', defaultPath = '', filters = [], properties = [] } = options
    try {
      // A request for both files and folders becomes a file dialog, since `folder` holds only when
      // `openFile` is absent.
      const output = await start({
        mode,
        title,
        defaultPath,
        filters,
        folder: properties.includes('openDirectory') && !properties.includes('openFile'),
        multiple: properties.includes('multiSelections'),
      })
      // Windows ends lines with `\r\n`. The filter drops the empty piece after the last line
      // break, and turns empty output into no paths at all.
      return output.toString('utf8').split(/\r?\n/).filter(Boolean)
    } catch (error) {
      if (isMissingTool(error)) throw new Error('This system has no file dialog (install zenity)')
      return []
    }
  }

  return {
    open: (options) => ask('open', options),
    // After a cancel the list is empty, so its first item is undefined.
    save: async (options) => (await ask('save', options))[0],
    error(title, message) {
      // For where no dialog can be shown. Not through the console, which an installed build logs.
      process.stderr.write(`${message}\n`)
      // The message is already on stderr, so a dialog that can't start is ignored; uncaught, its
      // rejection could end the program.
      detach(...errorCommand(platform, title, message)).catch(() => {})
    },
  }
}
