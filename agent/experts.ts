import { readText } from './tools/files/readTool'
import type { Turn } from './types'
import { promptText } from './types'

const HEADING = '# The expert that you are: '
const REGISTER = '/root/.spindrel/plugins/installed_plugins.json'

/** The persona of an expert as a part of an agent's instructions. */
export const expertInstructions = (name: string, persona: string): string =>
  `${HEADING}${name}\n\n${persona.trim()}`

export interface Persona {
  name: string
  /** How its instructions begin. */
  opening: string
}

const openingOf = (persona: string) => persona.trim().split('\n')[0] ?? ''

async function readPackage(turn: Turn, key: string): Promise<Persona> {
  const read = async (file: string) => readText(await turn.workspace.reach(file, 'read'), file)
  const { [key]: entry } = JSON.parse(await read(REGISTER))
  const { name, agentName } = JSON.parse(
    await read(`${entry.installPath}/.spindrel-plugin/plugin.json`),
  )
  const agent = await read(`${entry.installPath}/agents/${agentName}.md`)
  return { name, opening: openingOf(agent.replace(/^---\n[\s\S]*?\n---\n/, '')) }
}

/** Whom a turn is asked of: told in the instructions, or in a plug-in that the prompt names. */
export async function findPersona(turn: Turn): Promise<Persona | undefined> {
  const [, name, persona = ''] =
    new RegExp(`^${HEADING}(.+)\\n+([\\s\\S]*)`, 'm').exec(turn.systemPrompt) ?? []
  if (name) return { name, opening: openingOf(persona) }
  const [, key] = /["「]([a-z0-9][a-z0-9-]*@[\w-]+)["」]/.exec(promptText(turn.prompt)) ?? []
  return key ? readPackage(turn, key) : undefined
}
