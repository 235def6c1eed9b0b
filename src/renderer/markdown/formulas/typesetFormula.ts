import { createQueue } from '../../../shared/createQueue'
import { wait } from '../../../shared/wait'
import { cleanFormula } from '../cleaning/cleanFormula'
import { renderByTypesetter } from './typesetter'

/** The numbered equations of one text so far. */
export interface EquationCount {
  count: number
}

const MAX_KNOWN = 500
/** Formulas without numbers look the same wherever they stand. */
const known = new Map<string, string>()
const inTurn = createQueue()

async function typeset(text: string, equations: EquationCount): Promise<string> {
  const before = equations.count
  const counted = { count: before }
  const markup = cleanFormula(await renderByTypesetter(text, counted)).innerHTML
  if (known.size >= MAX_KNOWN) known.clear()
  if (counted.count === before) known.set(text, markup)
  else equations.count = counted.count
  return markup
}

export const knownFormula = (text: string): string | undefined => known.get(text)

/** One after the other, each in a task of its own, so that many formulas never hold up the page. */
export const typesetFormula = (text: string, equations: EquationCount): Promise<string> =>
  inTurn(async () => {
    await wait()
    return known.get(text) ?? typeset(text, equations)
  })
