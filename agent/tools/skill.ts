import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { parse } from 'yaml'
import { text } from './tool'
import type { Tool } from './tool'

const MANIFEST = 'SKILL.md'

/** In any of the folders; a plain name leads nowhere else. */
const findSkill = (folders: string[], name: string): string | undefined =>
  /^[^/\\.][^/\\]*$/.test(name)
    ? folders
        .map((folder) => path.join(folder, name))
        .find((one) => existsSync(path.join(one, MANIFEST)))
    : undefined

function descriptionIn(manifest: string): string {
  const [, head] = /^---\r?\n([\s\S]*?)\r?\n---/.exec(manifest) ?? []
  try {
    return String(parse(head ?? '')?.description ?? '')
  } catch {
    return ''
  }
}

/** Every skill with what it is for, a line each. */
export function listSkills(folders: string[]): string {
  const names = folders.flatMap((folder) => (existsSync(folder) ? readdirSync(folder) : []))
  const lines = [...new Set(names)].flatMap((name) => {
    const found = findSkill(folders, name)
    if (!found) return []
    return `- ${name}: ${descriptionIn(readFileSync(path.join(found, MANIFEST), 'utf8'))}`
  })
  return lines.join('\n')
}

export const skillTool = (folders: string[]): Tool => ({
  name: 'skill',
  kind: 'other',
  description: 'Load the instructions of a skill, and then follow them.',
  properties: { name: text },
  required: ['name'],
  subject: 'name',
  async run({ args: { name } }) {
    const found = findSkill(folders, name)
    if (!found) throw new Error(`There is no skill "${name}".`)
    const manifest = await readFile(path.join(found, MANIFEST), 'utf8')
    return `The files of this skill lie in ${found}\n\n${manifest}`
  },
})
