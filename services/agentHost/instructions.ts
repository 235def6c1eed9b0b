import { listSkills } from '../../agent'

/** What every cloud agent is told before all else. In which language to answer, the program says. */
const INSTRUCTIONS = `You are an assistant for design work and design teaching.
You work in the folder /workspace with the tools that you are given, and put results there as files.
You have no shell. Where you are asked to run a command, do the same with your tools, and say what can't be done without it.
Pictures and files that the user attached lie in /workspace/attachments. Use them from there: the addresses that they came from stop working.
Answer briefly, and say where the results are.`

/** With the skills that its sandbox holds by now. */
export function instructionsWith(skillsFolder: string, own: string): string {
  const skills = listSkills([skillsFolder])
  return [INSTRUCTIONS, skills && `Skills that you can load with the tool "Skill":\n${skills}`, own]
    .filter(Boolean)
    .join('\n\n')
}
