import { readFileSync } from 'node:fs'
import path from 'node:path'
import { listSkills } from '../../agent'

/** The program writes what the product or an expert tells the agent into the working folder. */
function instructionsIn(cwd: string): string {
  try {
    return readFileSync(path.join(cwd, 'AGENTS.md'), 'utf8')
  } catch {
    return ''
  }
}

export function systemPromptFor(cwd: string, skillFolders: string[]): string {
  const skills = listSkills(skillFolders)
  return [
    `You are an assistant for design work and design teaching, at work on the user's own machine.
Your folder is ${cwd}. Put results there as files, and name them by their place in it.
Commands, and files elsewhere, wait for the user's consent; do without them where you can.
Answer in the language of the user, briefly, and say where the results are.`,
    skills && `Skills that you can load with the tool "skill":\n${skills}`,
    instructionsIn(cwd),
  ]
    .filter(Boolean)
    .join('\n\n')
}
