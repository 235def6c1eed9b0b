import { readFileSync } from 'node:fs'
import path from 'node:path'
import { expertInstructions, listSkills } from '../../agent'
import type { ExpertProfile } from '../../src/shared/localRuntime'

/** The program writes what the product or an expert tells the agent into the working folder. */
function instructionsIn(cwd: string): string {
  try {
    return readFileSync(path.join(cwd, 'AGENTS.md'), 'utf8')
  } catch {
    return ''
  }
}

const skillsOf = ({ skills }: ExpertProfile) =>
  skills
    .filter(({ disableModelInvocation }) => !disableModelInvocation)
    .map(({ name, description, path: file }) => `- ${name}: ${description} (${file})`)
    .join('\n')

/** The persona comes last, so that it has the last word. */
function expertPart(expert?: ExpertProfile): string {
  if (!expert) return ''
  const skills = skillsOf(expert)
  return [
    skills && `Your own skills as this expert; read the file of one before you use it:\n${skills}`,
    expertInstructions(expert.name, expert.persona),
  ]
    .filter(Boolean)
    .join('\n\n')
}

export function systemPromptFor(
  cwd: string,
  skillFolders: string[],
  expert?: ExpertProfile,
): string {
  const skills = listSkills(skillFolders)
  return [
    `You are an assistant for design work and design teaching, at work on the user's own machine.
Your folder is ${cwd}. Put results there as files, and name them by their place in it.
Commands, and files elsewhere, wait for the user's consent; do without them where you can.
The preview in which the user sees web pages loads nothing from the web, and has no \`fetch\` or \`localStorage\`: put styles, scripts and fonts into the page or beside it, and data into scripts.
Answer in the language of the user, briefly, and say where the results are.`,
    skills && `Skills that you can load with the tool "skill":\n${skills}`,
    instructionsIn(cwd),
    expertPart(expert),
  ]
    .filter(Boolean)
    .join('\n\n')
}
