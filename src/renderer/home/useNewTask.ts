import { useRouter } from 'vue-router'
import { reportBusiness } from '../reporting/bizTracker'
import type { ComposerDraft, ComposerSubmission } from '../handOver/types'
import { useHomeComposerStore } from '../handOver/useHomeComposerStore'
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
  function createRecord({ text }: ComposerSubmission, { skill, taskType }: ComposerDraft): string {
    try {
      const { id } = tasks.create({
        ...describeTask(text, t('home.defaultTaskTitle')),
        skillSlug: skill?.slug,
        skillName: skill?.name,
        taskType,
      })
      const [has_expert, has_skill] = [store.activeExpert, skill].map((one) => String(Boolean(one)))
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
    draft: ComposerDraft,
  ): Promise<boolean> {
    const taskId = createRecord(submission, draft)
    store.setDraft({
      prompt: submission.text,
      mode: 'Craft',
      scene: '',
      taskId,
      sessionId: taskId,
      expert: store.activeExpert,
      skill: draft.skill,
      attachments: submission.attachments,
      inspirations: submission.inspirations,
      taskType: draft.taskType,
    })
    if (await openChat(taskId)) return true
    store.clearDraft()
    tasks.remove(taskId)
    return false
  }
}
