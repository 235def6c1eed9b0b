/*
 * Offers two searches, one for file names and one for lines of text, both carried out by ripgrep.
 * Each resolves its place through reach, rewrites glob patterns with fromPlace to fit that place,
 * and lets inShort cut the result and say whether there is more.
 */
import path from 'node:path'
import type { Workspace } from '../../workspace'
import { text } from '../tool'
import type { Tool } from '../tool'
import { inShort, ripgrep } from './ripgrep'

const MAX_FILES = 500
const MAX_LINES = 200

const folder = { ...text, description: 'Where to look; the whole workspace by default' }

/** Patterns hold from where the search begins, but agents like to write out the whole path. */
function fromPlace(pattern: string, name: string, { nameOf }: Workspace): string {
  const [folder] = /^\/[^*?[\]{}]*(?=\/)/.exec(pattern) ?? []
  if (!folder) return pattern
  const inside = path.posix.relative(nameOf(name), nameOf(folder))
  if (inside.startsWith('..')) return pattern
  return path.posix.join('/', inside, pattern.slice(folder.length))
}

export const globTool: Tool = {
  name: 'glob',
  kind: 'other',
  description: 'List the files whose path fits a pattern such as "**/*.md".',
  properties: { pattern: text, path: folder },
  required: ['pattern'],
  subject: 'pattern',
  async run({ args: { pattern, path: name = '.' }, turn: { signal, workspace }, reach }) {
    const place = await reach(name, 'read')
    const args = ['--files', `--glob=${fromPlace(pattern, name, workspace)}`]
    return inShort(await ripgrep({ args, place, name, limit: MAX_FILES, signal }), MAX_FILES)
  },
}

export const grepTool: Tool = {
  name: 'grep',
  kind: 'other',
  description: 'Find the lines of text files that fit a regular expression.',
  properties: {
    pattern: text,
    path: folder,
    glob: { ...text, description: 'Only files whose path fits this pattern' },
    ignore_case: { type: 'boolean' },
  },
  required: ['pattern'],
  subject: 'pattern',
  async run({ args, turn: { signal, workspace }, reach }) {
    const { path: name = '.' } = args
    const place = await reach(name, 'read')
    // The pattern is joined to its option by "=", so one that begins with a dash isn't taken for
    // another option. The file name is asked for because ripgrep leaves it out when it searches a
    // single file.
    const rules = [
      '--line-number',
      '--with-filename',
      ...(args.ignore_case ? ['--ignore-case'] : []),
      ...(args.glob ? [`--glob=${fromPlace(args.glob, name, workspace)}`] : []),
      `--regexp=${args.pattern}`,
    ]
    return inShort(await ripgrep({ args: rules, place, name, limit: MAX_LINES, signal }), MAX_LINES)
  },
}
