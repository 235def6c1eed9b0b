import type { TaskTreeNode } from '../../../shared/hostServices'
import { isAllowedDir, isCourseJsonCandidate } from './candidates'
import { host } from '../bridge/host'
import { taskFiles } from './files/taskFiles'
import { TAG } from './say'

const print = (...parts: unknown[]) => console.log(`${TAG}[debug]`, ...parts)

function printTree(entries: TaskTreeNode[] = [], indent = '  '): void {
  for (const { name, type, children } of entries) {
    print(`${indent}${type === 'dir' ? '📁' : '📄'} ${name}`)
    printTree(children, `${indent}  `)
  }
}

/** Shows whoever works on this at the console what a chat's task folder holds, and tries its first course. */
export const createDebugDump =
  (handleCourseJsonWrite: (filePath: string, sessionId: string) => Promise<string | null>) =>
  async (): Promise<void> => {
    const tasks = window.TaskStore?.getAll() ?? []
    print(
      '所有 tasks:',
      tasks.map(({ id, title, sourceType, sourceId }) => ({ id, title, sourceType, sourceId })),
    )
    if (tasks.length === 0) return print('TaskStore 为空')
    const chatTask = tasks.find(({ sourceType }) => sourceType === 'chat')
    if (!chatTask) return print('没有 chat 类型的 task')
    const { id, sourceId = '', title } = chatTask
    print('chatTask:', { id, sourceId, title })

    const { listTaskFiles, getTaskDir, readTaskFile } = host()
    if (!listTaskFiles) return print('listTaskFiles API 不可用')
    const list = async (name: string, taskId: string) => {
      print(`--- 用 ${name}="${taskId}" 列文件 ---`)
      const entries = (await listTaskFiles(taskId)) ?? []
      print('结果:', entries.length, '个条目')
      return entries
    }
    await list('task.id', id)
    const entries = await list('sourceId', sourceId)
    printTree(entries)
    if (getTaskDir)
      for (const taskId of [id, sourceId])
        print(`getTaskDir("${taskId}") =`, await getTaskDir(taskId))
    if (entries.length === 0) return

    const course = taskFiles(entries, isAllowedDir).find(
      ({ path }) => path.endsWith('.json') && isCourseJsonCandidate(path),
    )
    if (!course) return print('未找到符合条件的课程 JSON 文件')
    print(`找到课程 JSON 候选: "${course.path}"`)
    const file = await readTaskFile?.(sourceId, course.path)
    print('readTaskFile 结果:', file?.type, file?.content?.length)
    if (!file?.content) return
    print('前500字符:', file.content.slice(0, 500))
    print('尝试调用 handleCourseJsonWrite...')
    print('同步结果 lessonId:', await handleCourseJsonWrite(course.path, sourceId))
  }
