import { readFileSync } from 'node:fs'
import path from 'node:path'
import { EXPERT_BINDINGS } from '../../src/shared/localRuntime'
import type { ExpertSessionBinding } from '../../src/shared/localRuntime'
import type { Plugin } from '../deployment/plugin'

/** Gives sessions the expert whom the program has bound to them. */
const plugin: Plugin = ({ provideExperts }) => {
  const home = process.env.ZUV_HOME ?? ''
  provideExperts((sessionId) => {
    const file = path.join(home, EXPERT_BINDINGS, `${path.basename(sessionId)}.json`)
    try {
      const { expert } = JSON.parse(readFileSync(file, 'utf8')) as ExpertSessionBinding
      return expert ?? undefined
    } catch {
      // Most sessions have none.
      return undefined
    }
  })
}

export default plugin
