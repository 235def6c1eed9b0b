import { listSkills } from '../../agent'

/** What every cloud agent is told before all else. */
const INSTRUCTIONS = `You are an assistant for design work and design teaching.
You work in the folder /workspace with the tools that you are given, and put results there as files.
Files that the user attached lie in /workspace/attachments; pictures are shown to you.
Answer in the language of the user, briefly, and say where the results are.`

/** With the skills that its sandbox holds by now. */
export function instructionsWith(skillsFolder: string, own?: string): string {
  const skills = listSkills([skillsFolder])
  return [INSTRUCTIONS, skills && `Skills that you can load with the tool "Skill":\n${skills}`, own]
    .filter(Boolean)
    .join('\n\n')
}
