import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { parse } from 'yaml'
import { cutText } from '../../src/shared/text/cutText'
import { SKILLS_ROOT } from '../workspace'
import { text } from './tool'
import type { Tool } from './tool'

const MANIFEST = 'SKILL.md'
/** Every request holds them all. */
const LONGEST_DESCRIPTION = 1000

const hasManifest = (folder: string) => existsSync(path.join(folder, MANIFEST))
const namesIn = (folder: string) => (existsSync(folder) ? readdirSync(folder) : [])

/** What "my-skill" and a folder "My_Skill" share. */
const keyOf = (name: string) => name.toLowerCase().replace(/[\s_.-]/g, '')

/** In any of the folders; a plain name leads nowhere else. */
function findSkill(folders: string[], name: string): string | undefined {
  if (!/^[^/\\.][^/\\]*$/.test(name)) return undefined
  const similar = (folder: string) => namesIn(folder).filter((one) => keyOf(one) === keyOf(name))
  return (
    folders.map((folder) => path.join(folder, name)).find(hasManifest) ??
    folders
      .flatMap((folder) => similar(folder).map((one) => path.join(folder, one)))
      .find(hasManifest)
  )
}

/** With the lines that go on below it. What stands beside it may be long, or no YAML at all. */
const DESCRIPTION_RE = /^description:(.*)(?:\r?\n(?:[ \t].*)?)*/m

function descriptionIn(manifest: string): string {
  const [, head = ''] = /^\uFEFF?---\r?\n([\s\S]*?)\r?\n---/.exec(manifest) ?? []
  const [entry = '', line = ''] = DESCRIPTION_RE.exec(head) ?? []
  try {
    return String(parse(entry)?.description ?? '')
  } catch {
    // People write colons where YAML asks for quotes.
    return line.trim()
  }
}

/** Every skill with what it is for, a line each. */
export function listSkills(folders: string[]): string {
  const names = folders.flatMap(namesIn)
  const lines = [...new Set(names)].flatMap((name) => {
    const found = findSkill(folders, name)
    if (!found) return []
    const description = descriptionIn(readFileSync(path.join(found, MANIFEST), 'utf8'))
    return `- ${name}: ${cutText(description.replace(/\s+/g, ' '), LONGEST_DESCRIPTION)}`
  })
  return lines.join('\n')
}

async function readSkill(folders: string[], name: string) {
  const folder = findSkill(folders, name)
  if (!folder) throw new Error(`There is no skill "${name}".`)
  return { folder, manifest: await readFile(path.join(folder, MANIFEST), 'utf8') }
}

export const skillTool = (folders: string[]): Tool => ({
  name: 'skill',
  kind: 'other',
  description: 'Load the instructions of a skill, and then follow them.',
  properties: { name: text },
  required: ['name'],
  subject: 'name',
  async run({ args: { name } }) {
    const { folder, manifest } = await readSkill(folders, name)
    return `The files of this skill lie in ${folder}\n\n${manifest}`
  },
})

/** The cloud agent's, in the form that the program's prompts ask for; the mark says that it is loaded. */
export const cloudSkillTool = (folder: string): Tool => ({
  name: 'Skill',
  kind: 'other',
  description: 'Load the instructions of a skill, and then follow them.',
  properties: { skill: text, args: { ...text, description: 'What the skill is to do' } },
  required: ['skill'],
  subject: 'skill',
  async run({ args: { skill, args = '' } }) {
    const { manifest } = await readSkill([folder], skill)
    return [
      `<command-name>${skill}</command-name>`,
      `The files of this skill lie in ${SKILLS_ROOT}/${skill}`,
      manifest,
      args && `The task: ${args}`,
    ]
      .filter(Boolean)
      .join('\n\n')
  },
})
