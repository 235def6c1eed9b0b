import { useRouter } from 'vue-router'
import { reportBusiness } from '../reporting/bizTracker'
import type { TaskType } from '../../shared/taskType'
import type { ComposerSubmission } from '../handOver/types'
import { useHomeComposerStore } from '../handOver/useHomeComposerStore'
import { toFirstMessage } from '../chat/sending/firstMessage'
import { dropMessage, keepMessage, named } from '../sending/unsent/keptMessages'
import type { HomeDraft } from '../handOver/handOver'
import { t } from '../i18n'
import { useTaskStore } from '../tasks/useTaskStore'
import { describeTask } from '../tasks/describeTask'

const standById = () => `home-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`

/** Makes a task of a message and hands it to the chat page, which sends it. */
export function useNewTask() {
  const store = useHomeComposerStore()
  const tasks = useTaskStore()
  const router = useRouter()

  /** The conversation goes on without a record, if need be. */
  function createRecord({ text, expert, skill }: ComposerSubmission, taskType: TaskType): string {
    try {
      const { id } = tasks.create({
        ...describeTask(text, t('home.defaultTaskTitle')),
        skillSlug: skill?.slug,
        skillName: skill?.name,
        taskType,
      })
      const [has_expert, has_skill] = [expert, skill].map((one) => String(Boolean(one)))
      reportBusiness({ name: 'task_create', source: 'home', session_id: id, has_expert, has_skill })
      return id
    } catch (error) {
      console.error('[HomePage] 创建任务失败:', error)
      return standById()
    }
  }

  async function openChat(sessionId: string): Promise<boolean> {
    try {
      return !(await router.push({ name: 'chat', query: { sessionId } }))
    } catch (error) {
      console.error('[HomePage] 跳转对话页失败:', error)
      return false
    }
  }

  /** False when the chat page did not open; then nothing of the task is left. */
  return async function startTask(
    submission: ComposerSubmission,
    taskType: TaskType,
  ): Promise<boolean> {
    const taskId = createRecord(submission, taskType)
    const { text: prompt, ...chosen } = submission
    const place = { taskId, sessionId: taskId, taskType }
    const first: HomeDraft = { prompt, mode: 'Craft', scene: '', ...place, ...chosen }
    const message = toFirstMessage(first, store.pendingSystemHint)
    // The chat page may take a moment to open.
    if (message) void keepMessage(taskId, named(message))
    store.setDraft({ ...first, messageId: message?.id })
    if (await openChat(taskId)) return true
    store.clearDraft()
    tasks.remove(taskId)
    if (message?.id) void dropMessage(taskId, message.id)
    return false
  }
}
