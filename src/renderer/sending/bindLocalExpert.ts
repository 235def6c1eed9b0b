import type { TaskType } from '../../shared/taskType'
import { prepareLocalExpert } from '../experts/delivery/prepareLocalExpert'
import type { HomeExpertLite } from '../handOver/homeExpert'
import { showToast } from '../ui/feedback'

/**
 * Has an expert ready on this machine before a local turn, and answers the slug that the agent binds.
 * An empty one ends the binding; an expert of whom only the name is known leaves it as it is.
 */
export async function bindLocalExpert(
  expert: HomeExpertLite | null,
  taskType: TaskType,
): Promise<string | undefined> {
  if (taskType !== 'local' || (expert && !expert.agent_code)) return undefined
  if (!expert?.plugin_name) return ''
  const outcome = await prepareLocalExpert(expert)
  if (!outcome.ok) throw new Error(outcome.message)
  if (outcome.warnings.length > 0) showToast(outcome.warnings.join('；'), 'warning')
  return outcome.slug
}
