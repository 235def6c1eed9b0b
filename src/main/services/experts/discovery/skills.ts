/*
 * Reads the `SKILL.md` files of a package into skills with instructions and permissions. Names are
 * brought into one form first and compared only then, so `Ink!` and `ink` are the same skill.
 * Which of two such skills stays depends on the order of places: declared paths, then `skills`,
 * then the file in the package's root.
 */
import path from 'node:path'
import { componentPaths, findFiles } from './componentFiles'
import { asList, asString, parseFrontmatter } from './frontMatter'
import type { PluginManifest } from './manifest'
import { readBeginning } from './readBeginning'

const MAX_SCAN_DEPTH = 5
const MAX_SKILL_INSTRUCTIONS_BYTES = 64 * 1024
const SKILL_FILE_NAME = 'SKILL.md'

export interface ExpertSkillFile {
  name: string
  description: string
  path: string
  instructions: string
  allowedTools: string[]
  disableModelInvocation: boolean
  /** The instructions were longer than an agent is given. */
  truncated: boolean
}

/**
 * Each run of other characters becomes one hyphen, and hyphens at the ends go: ` My  Skill 2!`
 * gives `my-skill-2`.
 */
const toKebab = (name: string): string =>
  name
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')

const firstLineOf = (body: string) =>
  body
    .split('\n')
    .map((line) => line.trim())
    .find((line) => line && !line.startsWith('#'))

async function parseSkillFile(file: string): Promise<ExpertSkillFile[]> {
  const { data, body: whole } = parseFrontmatter(await readBeginning(file))
  const body = whole.trim()
  // Blank names are passed over, and if all three are blank the result is undefined, which lets
  // the folder's name step in: `skills/ink/SKILL.md` is then `ink`.
  const given = [data.name, data['skill-name'], data.skillName].map(asString).find(Boolean)
  const name = toKebab(given ?? path.basename(path.dirname(file)))
  if (!name || !body) return []
  const bytes = Buffer.from(body)
  // Bytes count here: 30000 Chinese characters take about 90000 bytes in UTF-8 and are cut, though
  // 30000 is below 65536.
  const truncated = bytes.length > MAX_SKILL_INSTRUCTIONS_BYTES
  // Front matter holds text, not booleans, hence the comparison with `'true'` below; any other
  // word leaves the flag off.
  const isUsersChoice = data['disable-model-invocation'] ?? data.disableModelInvocation
  return [
    {
      name,
      description: asString(data.description) || firstLineOf(body) || `专家技能 ${name}`,
      path: file,
      instructions: truncated
        ? bytes.subarray(0, MAX_SKILL_INSTRUCTIONS_BYTES).toString('utf8')
        : body,
      allowedTools: asList(data['allowed-tools'] ?? data.allowedTools),
      disableModelInvocation: asString(isUsersChoice) === 'true',
      truncated,
    },
  ]
}

/** Of skills that share a name, the first one counts. */
export async function collectSkills(
  root: string,
  manifest: PluginManifest,
): Promise<ExpertSkillFile[]> {
  const places = [
    ...componentPaths(manifest.skills, root, ['skills']),
    path.join(root, SKILL_FILE_NAME),
  ]
  const isSkill = (file: string) => path.basename(file) === SKILL_FILE_NAME
  const files = await findFiles(places, MAX_SCAN_DEPTH, isSkill)
  const skills = (await Promise.all(files.map(parseSkillFile))).flat()
  return skills.filter((one, index) => skills.findIndex(({ name }) => name === one.name) === index)
}
