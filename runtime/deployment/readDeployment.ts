import { readFileSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { parse } from 'yaml'

interface PatchItem {
  id?: string
  disabled?: boolean
  config?: Record<string, unknown>
  insert?: Array<{ id: string; name: string }>
}

export interface Deployment {
  /** Folders that hold skills, each in a folder of its own. */
  skillFolders: string[]
  /** Addresses of the modules that the program adds. */
  plugins: string[]
}

const isFileAddress = (name: string) => /^(?:file:|\.\/)/.test(name)

/** What the program wants of this runtime; plug-ins that go by a package's name are built in. */
export function readDeployment(file: string | undefined): Deployment {
  const items = file ? ((parse(readFileSync(file, 'utf8')) ?? []) as PatchItem[]) : []
  const base = pathToFileURL(file ? path.resolve(file) : process.cwd())
  const skills = items.find(({ id }) => id === 'skill-filesystem')
  return {
    skillFolders: skills?.disabled ? [] : ((skills?.config?.customSkillDirs ?? []) as string[]),
    plugins: items
      .flatMap(({ insert = [] }) => insert)
      .filter(({ name }) => isFileAddress(name))
      .map(({ name }) => new URL(name, base).href),
  }
}
