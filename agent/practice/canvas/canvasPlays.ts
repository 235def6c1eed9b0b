import { say } from '../../updates'
import type { ChatMessage, Turn } from '../../types'
import type { Play } from '../plays'
import { writePlan } from './writePlan'

const NEXT_PLAN = /^\/play\s+(?:.*\s)?nextPlan:(\S+)/m

/** How the user wants the next plan to go wrong. */
export const wantedForm = (history: ChatMessage[]): string =>
  history
    .flatMap(({ role, content }) => (role === 'user' && NEXT_PLAN.exec(content)?.[1]) || [])
    .at(-1) ?? ''

export const CANVAS_PLAYS: Record<string, Play> = {
  /** Writes the plan of a canvas unasked. */
  async canvasPlan(turn, form) {
    const stamp = new Date().toISOString().replace(/\D/g, '').slice(0, 14)
    await writePlan(turn, `artifacts/canvas-plan-${stamp}-play.json`, turn.history, form)
  },

  /** The plan that the program asks for next comes late ("late:5000"), slowly, fenced, broken or empty. */
  async nextPlan(turn: Turn, form) {
    say(turn, `nextPlan: ${form}`)
  },
}
