import type { TaskType } from '../../shared/taskType'
import type { ExpertPlugin } from '../experts/delivery/pluginItems'
import { prepareLocalExpert } from '../experts/delivery/prepareLocalExpert'
import { showToast } from '../ui/feedback'

/**
 * Has an expert ready on this machine before a local turn, and answers the slug that the agent binds.
 * An empty one ends the binding; an expert of whom only the name is known leaves it as it is. Fails
 * with a text for the user.
 */
export async function bindLocalExpert(
  expert: (ExpertPlugin & { agent_code?: string }) | null | undefined,
  taskType: TaskType,
): Promise<string | undefined> {
  if (taskType !== 'local' || expert?.agent_code === '') return undefined
  if (!expert?.plugin_name) return ''
  const outcome = await prepareLocalExpert(expert)
  if (!outcome.ok) throw new Error(outcome.message)
  if (outcome.warnings.length > 0) showToast(outcome.warnings.join('；'), 'warning')
  return outcome.slug
}
