/*
 * Turns an expert into a map from file path to content: a manifest, an agent file and one SKILL.md
 * for each skill. Only the Chinese texts go in.
 */
import type { SampleExpert } from './sampleExpert'

/**
 * Values are written unquoted, one to a line, so none may hold a line break. The empty last entry
 * ends the block with a newline.
 */
const frontMatter = (fields: Record<string, string>) =>
  ['---', ...Object.entries(fields).map(([name, value]) => `${name}: ${value}`), '---', ''].join(
    '\n',
  )

/** The files of an expert's package: who it is, and what it can do. */
export function packExpert({ slug, name, title, about, persona, skills }: SampleExpert) {
  const manifest = {
    name: name[0],
    version: '1.0.0',
    description: about[0],
    agentName: slug,
    skills: './skills',
  }
  const names = Object.keys(skills)
  const agent = { name: slug, description: title[0], skills: `[${names.join(', ')}]` }
  const asSkill = ([skill, text]: [string, string]) => {
    // The first line of a skill's text is its description, the rest its body. A blank second line,
    // as in visual-prompt, becomes the gap below the front matter.
    const [description = '', ...steps] = text.split('\n')
    const head = frontMatter({ name: skill, description, version: '1.0.0' })
    return [`skills/${skill}/SKILL.md`, `${head}${steps.join('\n')}\n`]
  }
  return {
    '.spindrel-plugin/plugin.json': `${JSON.stringify(manifest, null, 2)}\n`,
    [`agents/${slug}.md`]: `${frontMatter(agent)}\n${persona}\n`,
    ...Object.fromEntries(Object.entries(skills).map(asSkill)),
  } as Record<string, string>
}
