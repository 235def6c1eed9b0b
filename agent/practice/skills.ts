import { useTool } from '../tools/useTool'
import type { Turn } from '../types'

/** The skill that the prompt binds the turn to, in the words of the program. */
function boundSkill(prompt: string): string | undefined {
  const [, name] = /\bskill\((?:skill|name)=("(?:[^"\\]|\\.)*")/i.exec(prompt) ?? []
  return name && JSON.parse(name)
}

/** Loads the skill that the user has chosen for this turn; answers its name. */
export async function loadBoundSkill(turn: Turn, prompt: string): Promise<string | undefined> {
  const name = boundSkill(prompt)
  const tool = turn.tools.find((one) => one.name.toLowerCase() === 'skill')
  if (!name || !tool) return undefined
  await useTool(turn, tool.name, { [tool.subject!]: name })
  return name
}

/** The skills that the agent was told of. */
export const skillsIn = (systemPrompt: string): string[] => {
  const [, list = ''] = /^Skills that you can load.*\n((?:- .*(?:\n|$))+)/m.exec(systemPrompt) ?? []
  return [...list.matchAll(/^- ([\w-]+):/gm)].map(([, name]) => name!)
}
