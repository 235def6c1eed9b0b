import { useTaskStore } from '../../tasks/useTaskStore'
import type { TaskMessage } from './taskMessage'

/** Records what a turn is for, at its place among those that the agent has. */
export function labelTurn(
  taskId: string,
  place: number,
  { expert, skill }: Pick<TaskMessage, 'expert' | 'skill'>,
): void {
  const tasks = useTaskStore()
  const task = tasks.getById(taskId)
  const known = [task?.turnExpertNames, task?.turnSkillSlugs, task?.turnSkillNames]
  // An entry that says nothing is as good as none, and each change stores the whole list of tasks.
  if (!expert && !skill && known.every((labels = []) => labels.length <= place)) return
  const withLabel = (labels: string[] = [], label = '') => [
    ...Array.from({ length: place }, (_, index) => labels[index] ?? ''),
    label,
  ]
  tasks.update(taskId, {
    turnExpertNames: withLabel(task?.turnExpertNames, expert?.name),
    turnSkillSlugs: withLabel(task?.turnSkillSlugs, skill?.slug),
    turnSkillNames: withLabel(task?.turnSkillNames, skill?.name),
    updatedAt: undefined,
  })
}
