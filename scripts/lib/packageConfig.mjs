import { readFileSync } from 'node:fs'
import path from 'node:path'
import { parseArgs } from 'node:util'
import { ROOT } from './root.mjs'

/** The text of the configuration for a package: that of `--config FILE`, else this folder's own. */
export function readPackageConfig(args) {
  const { values } = parseArgs({ args, options: { config: { type: 'string' } } })
  const file = path.resolve(values.config ?? path.join(ROOT, 'config.json'))
  try {
    const text = readFileSync(file, 'utf8')
    JSON.parse(text)
    return text
  } catch (error) {
    throw new Error(`No configuration in ${file}: ${error.message}`, { cause: error })
  }
}
