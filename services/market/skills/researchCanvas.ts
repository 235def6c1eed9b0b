import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'

/** Beside the sources, and from where they are built to. */
const FOLDER = ['researchCanvas', '../services/market/skills/researchCanvas']
  .map((place) => path.join(import.meta.dirname, place))
  .find((folder) => existsSync(folder))!

/** Its script is a program of its own, so it stands in files. */
export const researchCanvas = Object.fromEntries(
  ['SKILL.md', 'scripts/check-plan.mjs'].map((name) => [
    name,
    readFileSync(path.join(FOLDER, name), 'utf8'),
  ]),
)
